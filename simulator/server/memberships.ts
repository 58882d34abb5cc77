import { grantOf } from './access.ts'
import { type Account, nameOf } from './accounts.ts'
import { type Body, forbidden, notFound } from './answers.ts'
import type { Device } from './devices.ts'
import { logEvent } from './events.ts'
import type { House } from './houses.ts'
import type { Server } from './index.ts'

const houseOf = ({ records }: Server, id: number | null) => records.houses.find(house => house.id === id)

export const ownsHouse = (server: Server, id: number, account: Account) =>
  houseOf(server, id)?.members.some(member => member.account === account.id && member.role === 'owner')

/** The number of a house to which somebody may bring a hub. */
export function readHouse({ records }: Server, account: Account, { house: id }: Body) {
  const house = records.houses.find(house => house.id === id)
  const member = house?.members.find(member => member.account === account.id)
  if (!house || !member) throw notFound()
  if (member.role === 'guest') throw forbidden()
  return house.id
}

/** Whoever gets a door belongs to its house. A guest of it can become a member, but no member a guest. */
export function joinHouse(
  server: Server,
  host: Account,
  houseId: number,
  person: Account,
  {
    role,
    can_invite_members = false,
  }: Pick<House['members'][number], 'role'> & { can_invite_members?: boolean },
) {
  const house = houseOf(server, houseId)
  const member = house?.members.find(({ account }) => account === person.id)
  if (member?.role === 'guest' && role === 'member') Object.assign(member, { role, can_invite_members })
  if (!house || member) return
  house.members.push({ account: person.id, role, can_invite_members })
  logMember(server, host, house, person, 'house_member_added')
}

/** Whoever has lost the last door there leaves the house; an owner of the house stays. */
export function leaveHouseWithoutDoors(server: Server, cause: Account, houseId: number, person: Account) {
  const house = houseOf(server, houseId)
  const member = house?.members.find(({ account }) => account === person.id)
  const hasDoor = server.records.devices.some(
    device => device.house === houseId && grantOf(device, person) !== undefined,
  )
  if (!house || !member || member.role === 'owner' || hasDoor) return
  house.members.splice(house.members.indexOf(member), 1)
  logMember(server, cause, house, person, cause === person ? 'house_member_left' : 'house_member_removed')
}

export function logMember(server: Server, actor: Account, house: House, person: Account, event_type: string) {
  const event_data = {
    target_user_id: person.id,
    target_name: nameOf(person),
    house_name: house.name,
  }
  logEvent(server, actor, { event_type, event_data, house: house.id })
}

/** The people who may use the hub come along as what they were, or their apps would show none of its doors. */
export function moveHub(server: Server, owner: Account, device: Device, houseId: number) {
  const before = houseOf(server, device.house)
  device.house = houseId
  for (const { account, role, can_invite_members } of [...(before?.members ?? [])]) {
    const person = server.records.accounts.find(({ id }) => id === account)
    if (!before || !person || !grantOf(device, person)) continue
    joinHouse(server, owner, houseId, person, {
      role: role === 'guest' ? role : 'member',
      can_invite_members,
    })
    leaveHouseWithoutDoors(server, owner, before.id, person)
  }
}
