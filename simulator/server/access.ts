import { worldTime } from '../clock.ts'
import { type HoursRange, SCOPE } from '../tables.ts'
import type { Account } from './accounts.ts'
import { forbidden, notFound } from './answers.ts'
import type { AccessHours, Device, Endpoint, Grant } from './devices.ts'
import type { Server } from './index.ts'

export const grantOf = (device: Device | undefined, account: Account) =>
  device?.grants.find(grant => grant.account === account.id)

export const isActive = ({ valid_from, valid_until }: Grant, now = worldTime()) =>
  (valid_from === null || Date.parse(valid_from) <= now) &&
  (valid_until === null || Date.parse(valid_until) > now)

/** The hub in a path, for somebody who may use it now. */
export function openDevice(server: Server, account: Account, id: string): { device: Device; grant: Grant } {
  const device = server.records.devices.find(candidate => String(candidate.id) === id)
  const grant = device && grantOf(device, account)
  if (!device || !grant) throw notFound()
  if (!isActive(grant)) throw forbidden()
  return { device, grant }
}

export const owns = (device: Device, account: Account) =>
  account.is_platform_admin || grantOf(device, account)?.role === 'owner'

/** An owner manages everybody, others whom they have let in. */
export const mayManage = (device: Device, account: Account, grant: Grant) =>
  owns(device, account) || (grant.role !== 'owner' && grant.granted_by === account.id && !grant.isInherited)

/** Whoever may invite to the house invites only to doors that they can open themselves. */
export function mayInvite({ records }: Server, device: Device, account: Account) {
  const grant = grantOf(device, account)
  const house = records.houses.find(({ id }) => id === device.house)
  const member = house?.members.find(member => member.account === account.id)
  return (
    owns(device, account) ||
    (grant !== undefined && isActive(grant) && (grant.can_invite || member?.can_invite_members === true))
  )
}

/** The hub in a path, for somebody who may change how it works. */
export function ownDevice(server: Server, account: Account, id: string): Device {
  const { device, grant } = openDevice(server, account, id)
  if (!owns(device, account) && !grant.can_manage_settings) throw forbidden()
  return device
}

export const scopeOf = (grant: Grant) =>
  (grant.can_control_door ? SCOPE.door : 0) |
  (grant.can_control_garage ? SCOPE.garage : 0) |
  (grant.role === 'owner' || grant.can_manage_settings ? SCOPE.settings : 0)

/** The right that a command needs. */
export function scopeFor(opcode: number) {
  if (opcode >= 1 && opcode <= 4) return SCOPE.garage
  return [0, 10, 11, 12].includes(opcode) ? SCOPE.door : SCOPE.settings
}

/** The commands that operate a door: its own and those of its buttons. */
export const opcodesOf = ({ action, buttons }: Endpoint) => [
  ...new Set([action, ...buttons.map(button => button.action)]),
]

/** When somebody may open a door; an empty list means always. */
export function rangesOf(hours: AccessHours | null, endpoint: number): HoursRange[] {
  const own = hours?.[endpoint]
  const ranges = own && 'same_as' in own ? hours?.[own.same_as] : own
  return Array.isArray(ranges) ? ranges : []
}
