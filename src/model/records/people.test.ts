import { expect, test, vi } from 'vitest'
import { createServer, household } from '../../../simulator/server'
import { ask, signIn } from '../../../simulator/server/ask'
import type { OwnerRecord, UserRecord } from './device-record'
import { aggregateUsers, personLabel } from './people'

test('the owner of a household sees everybody once, with their access to each hub', async () => {
  vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') })
  const server = createServer({ records: household() })
  const { token } = await signIn(server, '989121110001')
  const { results } = (await ask(server, 'GET', '/devices/', undefined, token)).body
  const people = aggregateUsers(results, 1, Date.now())

  expect(people.map(({ name, role, access }) => [name, role, access])).toEqual([
    ['You', 'Owner', ['1', '2', '3', '4', '5']],
    ['Neda Karimi', 'User', ['5']],
    ['Reza Amini', 'User', ['1', '2', '3', '4', '5']],
  ])
  expect(people[1]).toMatchObject({
    handle: '989121110003',
    accessUntil: { 5: '2026-04-30T10:00:00.000Z' },
    accessScope: { 5: { canDoor: false, canGarage: true } },
    accessHours: { 5: { 52: [{ days: 31, start: 480, end: 1200 }] } },
    grantedBy: { 5: { id: 1, name: 'Sara Amini' } },
  })
  expect(people[2]).not.toHaveProperty('accessUntil')
})

const now = Date.parse('2026-03-01T10:00:00Z')
const aggregate = (...grants: Partial<OwnerRecord>[]) =>
  aggregateUsers(
    grants.map((grant, i) => ({
      id: i + 1,
      device_id: '',
      name: '',
      owners: [{ user: { id: 7 }, ...grant }],
    })),
    undefined,
    now,
  )[0]!

test('a role belongs to its hub; the first one seen names the person', () => {
  const person = aggregate({ role: 'viewer' }, { role: 'owner' }, { role: 'installer' })
  expect(person).toMatchObject({
    role: 'Viewer',
    isOwner: true,
    roleByModule: { 1: 'viewer', 2: 'owner', 3: 'user' },
  })
})

test('a grant that has not begun is not one that has ended', () => {
  const ahead = '2026-03-01T11:00:00Z'
  const person = aggregate(
    { is_active_now: false, valid_from: ahead },
    { is_active_now: false, valid_from: '2026-03-01T09:00:00Z' },
  )
  expect(person).toMatchObject({ accessFrom: { 1: ahead }, expiredAccess: ['2'] })
})

test.each<[Omit<UserRecord, 'id'>, string]>([
  [{ first_name: ' ', last_name: 'Amini', username: 'sara' }, 'Amini'],
  [{ username: ' sara ', phone_number: '989121234567' }, 'sara'],
  [{ username: '989121234567' }, '\u20660912 123 4567\u2069'],
  [{ username: '', phone_number: null }, 'Someone'],
])('%j is called "%s"', (user, label) => {
  expect(personLabel({ id: 7, ...user })).toBe(label)
})
