import { currentSession } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import { tr } from '@/i18n/lookup'
import { createSerializer } from '@/lib/serializer'
import { parseTime } from '@/lib/time'
import { activeAccessIds } from '@/model/people-rules/access-expiry'
import { doorNamesFor } from '@/model/people-rules/house-people'
import type { PeopleList } from '@/model/people-rules/people-lists'
import { endpointsInScope } from '@/model/records/endpoint-labels'
import type { Module } from '@/model/records/module'
import type { Person } from '@/model/records/person'
import { reloadPeople } from '@/store/device/base/send'
import { revocationsEnd } from '@/store/device/people/revocations'
import { type DeviceStore, useStore } from '@/store/device-store'
import { usePeopleLists } from '@/store/people-notes/people-lists'
import { usePeopleMeta } from '@/store/people-notes/people-meta'
import { nameOf } from '../names'

/** One request for one person and one hub: to let them in, or to move the end of what they have. */
interface ListStep {
  is: 'give' | 'end'
  personId: string
  moduleId: string
}

const stepFor = (person: Person, moduleId: string): ListStep => ({
  is: person.access.includes(moduleId) ? 'end' : 'give',
  personId: person.id,
  moduleId,
})

/** Whether somebody is out, or would be before the list ends. */
function misses(person: Person, moduleId: string, until: string | null): boolean {
  const end = parseTime(person.accessUntil?.[moduleId]) ?? Infinity
  return !activeAccessIds(person).includes(moduleId) || end < (parseTime(until) ?? 0)
}

/**
 * Whether "Save" changes what somebody has at one of the list's hubs. Access with an end gets the list's, also once it is
 * over; a list that stays for good leaves an end that is still to come. Whoever has lost a hub gets it back only where it is
 * new to the list.
 */
function saveChanges(list: PeopleList, person: Person, moduleId: string, until: string | null): boolean {
  const has = person.access.includes(moduleId)
  const end = has ? parseTime(person.accessUntil?.[moduleId]) : undefined
  const staysForGood = until === null && list.expiresAt == null
  if (end !== undefined && !staysForGood) return end !== parseTime(until)
  return !activeAccessIds(person).includes(moduleId) && (has || !list.doorIds?.includes(moduleId))
}

/** What it takes to bring everybody to the list's new hubs and end. */
export const stepsForAll = (
  list: PeopleList,
  members: Person[],
  moduleIds: readonly string[],
  until: string | null,
) =>
  members.flatMap(person =>
    moduleIds.filter(id => saveChanges(list, person, id, until)).map(id => stepFor(person, id)),
  )

/** For whom "Save" leaves something unlike its page: it takes no door away, and not everybody gets all of the list's. */
export function whoStays(
  list: PeopleList,
  members: Person[],
  { hubs, picked, until }: { hubs: Module[]; picked: string[]; until: string | null },
): Person[] {
  return members.filter(person =>
    hubs.some(hub => {
      const { id } = hub
      const isIn = activeAccessIds(person).includes(id)
      if (!picked.includes(id)) return isIn && list.doorIds?.includes(id)
      // Whoever is just being let in has no role there yet.
      if (isIn && person.roleByModule[id] === undefined) return false
      const has = person.access.includes(id)
      const isAsListed = has && parseTime(person.accessUntil?.[id]) === parseTime(until)
      if (!isAsListed && !saveChanges(list, person, id, until)) return true
      // Whoever has one door of the hub gets no other.
      return has && endpointsInScope(hub, person.accessScope[id]).length < endpointsInScope(hub).length
    }),
  )
}

/** To any hub at all. */
const hasAccess = (personId: string) =>
  useStore.getState().users.some(({ id, access }) => id === personId && access.length > 0)

/** Takes the steps one after the other up to the first that fails, which a toast has told, and loads what came of them. */
async function takeSteps(listId: string, steps: ListStep[], until: string | null): Promise<boolean> {
  const session = currentSession()
  const { toggleAccess, setAccessExpiry } = useStore.getState()
  const take = ({ is, personId, moduleId }: ListStep) =>
    is === 'give'
      ? toggleAccess(personId, moduleId, { on: true, until, refetch: false })
      : setAccessExpiry(personId, moduleId, until, { refetch: false })

  const isOff = ({ personId }: ListStep) =>
    usePeopleLists
      .getState()
      .lists.some(({ id, memberIds }) => id === listId && !memberIds.includes(personId))

  const held = steps.filter(({ personId }) => hasAccess(personId))
  let isDone = true
  for (const step of steps) {
    await revocationsEnd(step.personId)
    // Whoever is removed, or taken off the list, while the others get their access stays out.
    if ((held.includes(step) && !hasAccess(step.personId)) || isOff(step)) continue
    isDone = session === currentSession() && (await take(step))
    if (!isDone) break
  }
  if (session !== currentSession()) return false
  await reloadPeople(useStore)
  return isDone && session === currentSession()
}

const nameNow = (person: Person) => nameOf(person, usePeopleMeta.getState().meta, tr)

/** The hubs that a list may open. */
export const ownHubs = ({ modules, canManageModule }: DeviceStore) =>
  modules.filter(({ id }) => canManageModule(id))

/** A hub that is gone would stop every later step. */
function stillOwn(moduleIds: readonly string[]): string[] {
  const own = ownHubs(useStore.getState())
  return moduleIds.filter(id => own.some(module => module.id === id))
}

/** Ends once all who are just coming to a list have its access. */
let coming: Promise<unknown> = Promise.resolve()

/** Whoever comes to a list gets its access. */
export async function addToList(list: PeopleList, person: Person): Promise<void> {
  const { addMember, removeMember } = usePeopleLists.getState()
  addMember(list.id, person.id)
  const until = list.expiresAt ?? null
  const missing = stillOwn(list.doorIds ?? []).filter(id => misses(person, id, until))
  if (missing.length === 0) return
  const steps = missing.map(id => stepFor(person, id))
  const given = takeSteps(list.id, steps, until)
  coming = Promise.allSettled([coming, given])
  // No later "Save" would bring them what has failed.
  if (!(await given)) removeMember(list.id, person.id)
  else if (hasAccess(person.id))
    useStore.getState().showToast(tr('lists.memberGranted', { name: nameNow(person) }))
}

/** Whoever leaves a list keeps their access. Whoever takes them off may believe that they have locked them out. */
export function takeOffList(list: PeopleList, person: Person): void {
  usePeopleLists.getState().removeMember(list.id, person.id)
  const { modules, showToast } = useStore.getState()
  const { names } = doorNamesFor(person, modules, new Set(modules.map(({ id }) => id)), 3)
  if (names.length > 0) showToast(tr('person.stillHas', { name: nameNow(person), doors: names.join(' · ') }))
}

/** Whoever was removed leaves a list that opens nothing to them any more: its next door is for the others. */
export function leaveLists(personId: string): void {
  const { lists, removeMember } = usePeopleLists.getState()
  const { access = [] } = useStore.getState().users.find(({ id }) => id === personId) ?? {}
  for (const { id, doorIds = [] } of lists) {
    const own = stillOwn(doorIds)
    if (own.length > 0 && !own.some(door => access.includes(door))) removeMember(id, personId)
  }
}

/** One save waits for the one before, whose page may have been left: else some people would keep what that one gives. */
const inTurn = createSerializer()

/** Gives a list its hubs and its end, and with them everybody on it. Answers whether that is done; a toast tells either way. */
export function saveAccess(listId: string, hubs: string[], end: Date | undefined): Promise<boolean> {
  const session = currentSession()
  return inTurn(async () => {
    // They would keep the end that the list had before.
    await coming
    const list = usePeopleLists.getState().lists.find(({ id }) => id === listId)
    return list !== undefined && session === currentSession() && giveAccess(list, hubs, end)
  })
}

async function giveAccess(list: PeopleList, hubs: string[], end: Date | undefined): Promise<boolean> {
  const { users, showToast } = useStore.getState()
  if (end && end.getTime() <= serverNowMs()) {
    showToast(tr('invite.guestInvalid'))
    return false
  }
  const until = end?.toISOString() ?? null
  const doorIds = stillOwn(hubs)
  // Whoever was removed stands among them without any access until the next load.
  const members = users.filter(
    ({ id, access, you }) => !you && access.length > 0 && list.memberIds.includes(id),
  )
  const steps = stepsForAll(list, members, doorIds, until)
  if (!(await takeSteps(list.id, steps, until))) return false
  usePeopleLists.getState().setDoors(list.id, doorIds, until)
  const isServed = (person: Person) =>
    list.memberIds.includes(person.id) && activeAccessIds(person).some(id => doorIds.includes(id))
  const served = steps.length > 0 ? useStore.getState().users.filter(isServed) : []
  const [first] = served
  if (!first) showToast(tr('toast.saved', { name: list.name }))
  else if (served.length > 1) showToast(tr('lists.applied', { n: served.length }))
  else showToast(tr('lists.memberGranted', { name: nameNow(first) }))
  return true
}
