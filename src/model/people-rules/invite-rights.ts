import { isSensorSpot } from '../doors/places'
import type { Endpoint } from '../records/endpoint'
import { type House, modulesInHouse } from '../records/house'
import type { Module } from '../records/module'
import type { AccessScope, Person } from '../records/person'
import { soonestExpiry } from './access-expiry'
import { capabilityFlags, houseMemberOf } from './house-members'

/** The signed-in user. */
export interface Me {
  id: number
  is_platform_admin?: boolean
}

export type InviteKind = 'member' | 'guest'

/** Which doors of a hub a grant covers, as screens offer it. */
export type ScopeChoice = 'both' | 'main' | 'garage'

export const scopeOf = (choice: ScopeChoice): AccessScope => ({
  canDoor: choice !== 'garage',
  canGarage: choice !== 'main',
})

/** One door that an invitation can cover. */
export interface InviteDoorRow {
  endpoint: Endpoint
  module: Module
}

const ownsModule = (module: Module) => module.myRole === 'owner'

/** The right to invite that a house gives: its owner has it, a member may, a guest never. It holds for every kind. */
export function canInviteKind(house: House | undefined, myUserId: string | number | undefined): boolean {
  if (house?.my_role !== 'member') return house?.my_role === 'owner'
  return house.my_capabilities
    ? house.my_capabilities.can_invite_members === true
    : capabilityFlags(houseMemberOf(house, myUserId)).can_invite_members
}

export function inviteDoorRows(
  modules: Module[],
  house: House | undefined,
  houses: House[],
  me: Me | null,
): InviteDoorRow[] {
  const byHouse = canInviteKind(house, me?.id)
  const mayInvite = (module: Module) =>
    me?.is_platform_admin || (module.myRole && (ownsModule(module) || module.myCanInvite || byHouse))
  return modulesInHouse(modules, house?.id, houses)
    .filter(mayInvite)
    .flatMap(module =>
      module.endpoints.filter(endpoint => !isSensorSpot(endpoint)).map(endpoint => ({ endpoint, module })),
    )
}

export function canInviteIn(
  modules: Module[],
  house: House | undefined,
  houses: House[],
  me: Me | null,
): boolean {
  return inviteDoorRows(modules, house, houses, me).length > 0
}

export function invitableHouses(modules: Module[], houses: House[], me: Me | null): House[] {
  return houses.filter(house => canInviteIn(modules, house, houses, me))
}

/** `capped`: my own access to these doors ends, so I can't make members. */
export function allowedInviteKinds(
  house: House | undefined,
  myUserId: string | number | undefined,
  rows: InviteDoorRow[],
  capped: boolean,
): InviteKind[] {
  const belongs = house?.my_role === 'owner' || house?.my_role === 'member'
  const everyDoorIsMine =
    rows.length > 0 && rows.every(({ module }) => ownsModule(module) || module.myCanInvite)
  if (!canInviteKind(house, myUserId) && !(belongs && everyDoorIsMine)) return []
  return capped ? ['guest'] : ['member', 'guest']
}

/** What is chosen until the person chooses, also among doors that arrive late. */
export function initialDoorSelection(kind: InviteKind, doorKeys: string[]): string[] {
  return kind === 'member' || doorKeys.length === 1 ? doorKeys : []
}

/** What I may give on a hub: never more than I hold myself. */
export function allowedScopes(module: Module): ScopeChoice[] {
  const door = ownsModule(module) || module.myCanDoor
  const garage = ownsModule(module) || module.myCanGarage
  const choices: [ScopeChoice, boolean][] = [
    ['both', door && garage],
    ['main', door],
    ['garage', garage],
  ]
  return choices.flatMap(([choice, allowed]) => (allowed ? [choice] : []))
}

export function canManageGrant(person: Person, module: Module, isPlatformAdmin = false): boolean {
  if (isPlatformAdmin || ownsModule(module)) return true
  return person.roleByModule[module.id] !== 'owner' && person.canManage[module.id] === true
}

/** When my own access to these hubs ends: nothing that I give on them may last longer. */
export function shareCap(
  modules: Module[],
  myUntil: Record<string, string> | undefined,
  isPlatformAdmin = false,
): Date | undefined {
  if (isPlatformAdmin) return undefined
  const shared = new Set(modules.filter(module => !ownsModule(module)).map(module => module.id))
  const ends = Object.entries(myUntil ?? {}).filter(([id]) => shared.has(id))
  const soonest = soonestExpiry(Object.fromEntries(ends))
  return soonest === undefined ? undefined : new Date(soonest)
}

export function inviteShareCap(
  rows: InviteDoorRow[],
  myUntil: Record<string, string> | undefined,
  chosen?: string[],
): Date | undefined {
  const covered = chosen ? rows.filter(({ endpoint }) => chosen.includes(endpoint.id)) : rows
  return shareCap(
    covered.map(({ module }) => module),
    myUntil,
  )
}
