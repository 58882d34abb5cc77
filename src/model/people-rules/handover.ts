import { moduleDisplayName } from '../records/endpoint-labels'
import type { House, HouseMember } from '../records/house'
import type { Module } from '../records/module'
import type { Person } from '../records/person'
import { activeAccessIds } from './access-expiry'
import { ownedDeviceNames } from './house-members'

/** What a person takes over when I hand ownership to them: my hubs that they can open. */
export function handoverModules(person: Person, modules: Module[]): Module[] {
  const live = activeAccessIds(person)
  return modules.filter(
    ({ id, myRole }) => myRole === 'owner' && live.includes(id) && person.roleByModule[id] !== 'owner',
  )
}

/** The house goes along with the last of my hubs in it. */
export function handoverTakesHouse(
  houseModules: Module[],
  house: House | undefined,
  handedIds: readonly string[],
): boolean {
  return (
    house?.my_role === 'owner' &&
    handedIds.length > 0 &&
    houseModules.every(module => module.myRole !== 'owner' || handedIds.includes(module.id))
  )
}

export function handoverDeviceLabel(module: Module): string {
  const doors = moduleDisplayName(module)
  const name = module.name.trim()
  return name && name !== doors.trim() ? `${name} (${doors})` : doors
}

export interface RemovalFollowUp {
  key: 'person.stillHas' | 'person.stillInHouse' | 'person.stillInHouse.noDoors'
  vars: { name: string; doors?: string }
}

/** What to say of a person who was removed from my doors but keeps others, or a place in the house. */
export function removalFollowUp(
  name: string,
  keptDoors: readonly string[],
  member: HouseMember | undefined,
): RemovalFollowUp | undefined {
  if (keptDoors.length > 0) return { key: 'person.stillHas', vars: { name, doors: keptDoors.join(' · ') } }
  if (!member) return undefined
  const doors = ownedDeviceNames(member)
  return doors
    ? { key: 'person.stillInHouse', vars: { name, doors } }
    : { key: 'person.stillInHouse.noDoors', vars: { name } }
}
