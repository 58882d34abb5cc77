import type { House, HouseMember } from '../records/house'
import type { Person } from '../records/person'
import type { PersonTier } from './house-people'

export function houseMemberOf(
  house: House | undefined,
  userId: string | number | undefined,
): HouseMember | undefined {
  return house?.members.find(member => member.user.id === Number(userId))
}

export function isHouseOwner(house: House | undefined, userId: string | number | undefined): boolean {
  return houseMemberOf(house, userId)?.role === 'owner'
}

/** Members without a grant on any hub. */
export function houseOnlyMembers(
  house: House | undefined,
  people: Person[],
  myUserId: number | undefined,
): HouseMember[] {
  const known = new Set(people.map(person => person.id))
  return (house?.members ?? []).filter(
    ({ user }) => user.id !== Number(myUserId) && !known.has(String(user.id)),
  )
}

/** What a person is called in a house: membership gives at least the rank of a user. */
export function houseTitleTier(
  member: HouseMember | undefined,
  tier: PersonTier | undefined,
): PersonTier | undefined {
  if (!member) return tier
  if (member.role === 'owner') return 'owner'
  return tier === 'guest' ? 'guest' : 'user'
}

/** A member's capabilities in the form that the server takes. A guest of the house invites nobody. */
export function capabilityFlags(member: HouseMember | undefined): { can_invite_members: boolean } {
  const isLetTo = member?.role === 'member' && member.can_invite_members === true
  return { can_invite_members: isLetTo || member?.role === 'owner' }
}

export function canAddDevicesTo(house: House | undefined): boolean {
  return house?.my_role !== 'guest'
}

/** Whether the house has doors that somebody without any may ask for. */
export const hasDoorsOfOthers = (house: House | undefined) =>
  !canAddDevicesTo(house) || house?.members.some(member => ownedDeviceNames(member) !== '') === true

export function ownedDeviceNames(member: HouseMember | undefined): string {
  return (member?.owned_devices ?? [])
    .map(device => device.name)
    .filter(Boolean)
    .join(' · ')
}

/** What helps a user who can invite nobody: a device of their own, or first a house to put it in. */
export function noInviteWayOut(houses: House[]): 'device' | 'house' {
  return houses.some(canAddDevicesTo) ? 'device' : 'house'
}
