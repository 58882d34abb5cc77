import { toAsciiDigits } from '@/lib/ascii-digits'
import { DAY_MS } from '@/lib/time'
import { withoutMarks } from '@/lib/unseen-marks'
import {
  endpointDisplayLabel,
  endpointsInScope,
  moduleDisplayName,
  scopedDoorLabel,
} from '../records/endpoint-labels'
import type { Module } from '../records/module'
import type { Grantor, Person } from '../records/person'
import { activeAccessIds, soonestExpiry } from './access-expiry'
import { PERSON_CATEGORIES, type PersonCategory, type PersonMeta } from './people-meta'

/** The ids of the modules in one house (`modulesInHouse`): only grants on these count there. */
export type HouseModuleIds = ReadonlySet<string>

export interface HouseAccess {
  access: string[]
  live: string[]
  expired: string[]
  until: Record<string, string>
}

export function scopeUserToHouse(person: Person, moduleIds: HouseModuleIds): HouseAccess {
  const access = person.access.filter(id => moduleIds.has(id))
  const live = activeAccessIds(person).filter(id => moduleIds.has(id))
  return {
    access,
    live,
    expired: access.filter(id => !live.includes(id)),
    until: Object.fromEntries(Object.entries(person.accessUntil ?? {}).filter(([id]) => access.includes(id))),
  }
}

export function usersInHouse(people: Person[], moduleIds: HouseModuleIds): Person[] {
  return people.filter(person => person.you || person.access.some(id => moduleIds.has(id)))
}

export function isExpiredInHouse(person: Person, moduleIds: HouseModuleIds): boolean {
  return !person.you && scopeUserToHouse(person, moduleIds).live.length === 0
}

export type PersonTier = 'owner' | 'guest' | 'user'

export function personTier(person: Person, moduleIds: HouseModuleIds): PersonTier | undefined {
  const { access, live, until } = scopeUserToHouse(person, moduleIds)
  if (access.length === 0) return undefined
  if (access.some(id => person.roleByModule[id] === 'owner')) return 'owner'
  // An end that has passed makes nobody a guest who may open another door for good.
  const counts = live.length > 0 ? live : access
  return counts.some(id => until[id]) ? 'guest' : 'user'
}

/** When a guest's access to the house begins to end; nothing for people who may open one of its doors for good. */
export function guestEnd(person: Person, moduleIds: HouseModuleIds): string | undefined {
  const { live, until } = scopeUserToHouse(person, moduleIds)
  if (!live.every(id => until[id])) return undefined
  return soonestExpiry(Object.fromEntries(live.map(id => [id, until[id]!])))
}

export interface ExpiringGrant {
  user: Person
  until: string
}

/** Others whose access ends within the window, each with their soonest end. */
export function expiringSoon(
  people: Person[],
  moduleIds: HouseModuleIds,
  now: number,
  window = DAY_MS,
): ExpiringGrant[] {
  return people
    .flatMap(user => {
      const { live, until } = scopeUserToHouse(user, moduleIds)
      const inWindow = Object.entries(until).filter(([id, end]) => {
        const left = Date.parse(end) - now
        return live.includes(id) && left > 0 && left <= window
      })
      const soonest = soonestExpiry(Object.fromEntries(inWindow))
      return soonest && !user.you ? [{ user, until: soonest }] : []
    })
    .sort((a, b) => Date.parse(a.until) - Date.parse(b.until))
}

export interface DoorNames {
  names: string[]
  /** How many more there are. */
  more: number
}

export function doorNamesFor(
  person: Person,
  modules: Module[],
  moduleIds: HouseModuleIds,
  most = 2,
): DoorNames {
  const names = scopeUserToHouse(person, moduleIds).live.flatMap(id => {
    const module = modules.find(m => m.id === id)
    if (!module) return []
    if (module.endpoints.length === 0) return [module.name]
    return endpointsInScope(module, person.accessScope[id]).map(endpointDisplayLabel)
  })
  return { names: names.slice(0, most), more: Math.max(0, names.length - most) }
}

export function personDoorLabel(person: Person, module: Module): string {
  return person.access.includes(module.id)
    ? scopedDoorLabel(module, person.accessScope[module.id])
    : moduleDisplayName(module)
}

/** One word has several spellings: with the letters and digits of an Arabic keyboard, in one piece or in two. */
const spelledAlike = (text = '') =>
  withoutMarks(toAsciiDigits(text)).toLowerCase().replace(/[يى]/g, 'ی').replace(/ك/g, 'ک').replace(/\s/g, '')

export function matchesPeopleQuery(query: string, name: string, meta: PersonMeta | undefined): boolean {
  const wanted = spelledAlike(query)
  return [name, meta?.alias, meta?.unit].some(text => spelledAlike(text).includes(wanted))
}

export interface PeopleGroups {
  groups: { cat: PersonCategory; members: Person[] }[]
  uncategorized: Person[]
  expired: Person[]
}

/** The signed-in user leads the family, or else the first group there is. */
export function groupPeople(
  people: Person[],
  meta: Record<string, PersonMeta>,
  isExpired: (person: Person) => boolean,
): PeopleGroups {
  const live = people.filter(person => !isExpired(person))
  const others = live.filter(person => !person.you)
  const groups = PERSON_CATEGORIES.map(cat => ({
    cat,
    members: others.filter(person => meta[person.id]?.category === cat),
  })).filter(group => group.members.length > 0)
  // Notes come from the server too: a category that this app doesn't know must not hide anybody.
  const grouped = new Set(groups.flatMap(group => group.members))

  const me = live.find(person => person.you)
  // Family is the first category, so its group comes first when there is one.
  if (me && groups[0]) groups[0].members.unshift(me)
  else if (me) groups.push({ cat: 'family', members: [me] })

  return {
    groups,
    uncategorized: others.filter(person => !grouped.has(person)),
    expired: people.filter(isExpired),
  }
}

/** The text that tells who gave a person access. */
export function provenanceKey(grantor: Grantor, myUserId: string | number | undefined) {
  if (grantor.id !== undefined && grantor.id === Number(myUserId)) return 'person.addedByYou'
  return grantor.name ? 'person.addedBy' : 'person.addedOn'
}
