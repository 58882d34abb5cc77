import { expect, test } from 'vitest'
import type { House } from '../records/house'
import type { Module } from '../records/module'
import { door, gate, house, hub, person } from '../records/test-people'
import {
  allowedInviteKinds,
  allowedScopes,
  canManageGrant,
  initialDoorSelection,
  inviteDoorRows,
  shareCap,
} from './invite-rights'

const me = { id: 5 }
const asMember = (can_invite_members: boolean) =>
  house({ members: [{ user: { id: 5 }, role: 'member', can_invite_members }] })

test.each<[string, Partial<House> | undefined, Partial<Module>, number, string[]]>([
  ['owner of the house', { my_role: 'owner' }, {}, 2, ['member', 'guest']],
  [
    'owner of the house without a role on the hub',
    { my_role: 'owner' },
    { myRole: undefined },
    0,
    ['member', 'guest'],
  ],
  ['member with the right', asMember(true), {}, 2, ['member', 'guest']],
  ['member whose right was taken', { ...asMember(true), my_capabilities: {} }, {}, 0, []],
  ['member who owns the hub', asMember(false), { myRole: 'owner' }, 2, ['member', 'guest']],
  ['guest who owns the hub', { my_role: 'guest' }, { myRole: 'owner' }, 2, []],
  ['user without a house', undefined, { myRole: 'owner', houseId: undefined }, 2, []],
])('a %s may invite to the doors of a hub', (_, change, hubChange, doors, kinds) => {
  const home = change && house(change)
  const sensor = door(3, { kind: 'sensor', action: 20 })
  const rows = inviteDoorRows([hub(1, [door(1), gate(2), sensor], hubChange)], home, home ? [home] : [], me)
  expect(rows).toHaveLength(doors)
  expect(allowedInviteKinds(home, me.id, rows, false)).toEqual(kinds)
  expect(allowedInviteKinds(home, me.id, rows, true)).toEqual(kinds.slice(1))
})

test('nobody gives more than they hold', () => {
  expect(allowedScopes(hub(1, [], { myRole: 'owner', myCanDoor: false }))).toEqual(['both', 'main', 'garage'])
  expect(allowedScopes(hub(1, [], { myCanDoor: false }))).toEqual(['garage'])
})

test('what an owner of the hub may do there, only another owner changes', () => {
  const owner = person('7', ['1'], { roleByModule: { 1: 'owner' }, canManage: { 1: true } })
  expect(canManageGrant(owner, hub(1, []))).toBe(false)
  expect(canManageGrant({ ...owner, roleByModule: {} }, hub(1, []))).toBe(true)
  expect(canManageGrant(owner, hub(1, [], { myRole: 'owner' }))).toBe(true)
})

test('my own soonest end caps what I share, but not on hubs that I own', () => {
  const modules = [hub(1, [], { myRole: 'owner' }), hub(2, []), hub(3, [])]
  const ends = { 1: '2024-05-01T00:00:00Z', 2: '2024-05-03T00:00:00Z', 3: '2024-05-02T00:00:00Z', 4: 'never' }
  expect(shareCap(modules, ends)).toEqual(new Date('2024-05-02T00:00:00Z'))
  expect(shareCap(modules.slice(0, 1), ends)).toBeUndefined()
  expect(shareCap(modules, ends, true)).toBeUndefined()
})

test('a member begins with all doors, a guest with the only one', () => {
  expect(initialDoorSelection('member', ['1:1', '1:2'])).toEqual(['1:1', '1:2'])
  expect(initialDoorSelection('guest', ['1:1', '1:2'])).toEqual([])
  expect(initialDoorSelection('guest', ['1:1'])).toEqual(['1:1'])
})
