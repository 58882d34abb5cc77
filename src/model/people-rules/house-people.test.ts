import { expect, test } from 'vitest'
import type { HouseRole } from '../records/house'
import type { Person } from '../records/person'
import { door, gate, hub, person } from '../records/test-people'
import { hasDoorsOfOthers, houseTitleTier } from './house-members'
import {
  doorNamesFor,
  expiringSoon,
  groupPeople,
  guestEnd,
  isExpiredInHouse,
  matchesPeopleQuery,
  personTier,
} from './house-people'
import type { PersonMeta } from './people-meta'

const here = new Set(['1', '2'])
const now = Date.parse('2024-05-01T12:00:00Z')
const inHours = (hours: number) => new Date(now + hours * 3_600_000).toISOString()
const me = person('0', ['1'], { you: true })

test.each<[string, Person, ReturnType<typeof personTier>]>([
  ['only elsewhere', person('5', ['3']), undefined],
  ['for good', person('5', ['1', '3'], { accessUntil: { 3: inHours(5) } }), 'user'],
  [
    'for a time that is over',
    person('5', ['1'], { accessUntil: { 1: inHours(-5) }, expiredAccess: ['1'] }),
    'guest',
  ],
  [
    'for good beside one that is over',
    person('5', ['1', '2'], { accessUntil: { 1: inHours(-5) }, expiredAccess: ['1'] }),
    'user',
  ],
  [
    'as owner of one hub',
    person('5', ['1', '2'], { accessUntil: { 1: inHours(5) }, roleByModule: { 2: 'owner' } }),
    'owner',
  ],
])('the tier of a person with access %s', (_, someone, tier) => {
  expect(personTier(someone, here)).toBe(tier)
})

test('membership of the house gives at least the rank of a user', () => {
  const member = { user: { id: 5 }, role: 'member' as const }
  expect(houseTitleTier(undefined, undefined)).toBeUndefined()
  expect(houseTitleTier(member, undefined)).toBe('user')
  expect(houseTitleTier({ ...member, role: 'owner' }, 'guest')).toBe('owner')
})

test.each<[string, HouseRole, { name: string }[], boolean]>([
  ['an owner of an empty house', 'owner', [], false],
  ['a guest', 'guest', [], true],
  ['a member beside somebody’s hub', 'member', [{ name: 'Garage' }], true],
])('%s who sees no door may be told to ask for one, or not', (_, my_role, owned_devices, can) => {
  const members = [{ user: { id: 5 }, role: 'owner' as const, owned_devices }]
  expect(hasDoorsOfOthers({ id: 1, name: 'Home', address: '', my_role, members })).toBe(can)
})

test('a person whose grants here have all ended is expired here, whatever they hold elsewhere', () => {
  const someone = person('5', ['1', '3'], { expiredAccess: ['1'] })
  expect(isExpiredInHouse(someone, here)).toBe(true)
  expect(isExpiredInHouse({ ...someone, you: true }, here)).toBe(false)
})

test.each([
  ['ends in exactly a day', { 1: inHours(24) }, inHours(24)],
  ['ends a moment later', { 1: new Date(now + 86_400_001).toISOString() }, undefined],
  ['ends now', { 1: inHours(0) }, undefined],
  ['ends twice', { 1: inHours(5), 2: inHours(3) }, inHours(3)],
  ['ends elsewhere', { 3: inHours(5) }, undefined],
])('access that %s', (_, accessUntil, until) => {
  const someone = person('5', ['1', '2', '3'], { accessUntil })
  const expiring = expiringSoon([{ ...someone, you: true }, someone], here, now)
  expect(expiring).toEqual(until ? [{ user: someone, until }] : [])
})

test.each<[string, Person, string | undefined]>([
  ['of a guest', person('5', ['1', '2', '3'], { accessUntil: { 1: inHours(5), 2: inHours(3) } }), inHours(3)],
  ['of one with a door for good', person('5', ['1', '2'], { accessUntil: { 1: inHours(5) } }), undefined],
  [
    'that has partly ended',
    person('5', ['1', '2'], { accessUntil: { 1: inHours(5), 2: inHours(-3) }, expiredAccess: ['2'] }),
    inHours(5),
  ],
])('the end of the access %s', (_, someone, end) => {
  expect(guestEnd(someone, here)).toBe(end)
})

test('door names follow the scope of the live grants', () => {
  const modules = [hub(1, [door(1), gate(2), gate(3)]), hub(2, [], { endpoints: [] }), hub(3, [door(9)])]
  const someone = person('5', ['1', '2', '3'], { accessScope: { 1: { canDoor: false, canGarage: true } } })
  expect(doorNamesFor(someone, modules, here)).toEqual({ names: ['Door 2', 'Door 3'], more: 1 })
  expect(doorNamesFor({ ...someone, expiredAccess: ['1'] }, modules, here)).toEqual({
    names: ['Hub 2'],
    more: 0,
  })
})

test.each<[string, Record<string, PersonMeta>, [string, string[]][], string[]]>([
  ['nobody', {}, [['family', ['0']]], ['5', '6']],
  ['the staff', { 6: { category: 'staff' } }, [['staff', ['0', '6']]], ['5']],
  [
    'the staff and a category of tomorrow',
    { 5: JSON.parse('{"category":"club"}'), 6: { category: 'staff' } },
    [['staff', ['0', '6']]],
    ['5'],
  ],
  [
    'staff and family',
    { 0: { category: 'guest' }, 5: { category: 'staff' }, 6: { category: 'family' } },
    [
      ['family', ['0', '6']],
      ['staff', ['5']],
    ],
    [],
  ],
])('groups when %s have a category', (_, meta, expected, rest) => {
  const people = [person('5', ['1']), me, person('6', ['1']), person('7', ['1'], { expiredAccess: ['1'] })]
  const { groups, uncategorized, expired } = groupPeople(people, meta, someone =>
    isExpiredInHouse(someone, here),
  )
  const ids = (list: Person[]) => list.map(someone => someone.id)
  expect(groups.map(group => [group.cat, ids(group.members)])).toEqual(expected)
  expect(ids(uncategorized)).toEqual(rest)
  expect(ids(expired)).toEqual(['7'])
})

test.each(['علي', 'علیرضا', 'علی رضا ك', 'واحد 4'])(
  'a search for %s finds what another keyboard typed',
  query => {
    expect(matchesPeopleQuery(query, 'علی‌رضا کریمی', { unit: 'واحد ۴' })).toBe(true)
  },
)
