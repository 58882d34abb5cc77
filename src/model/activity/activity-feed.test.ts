import { expect, test } from 'vitest'
import type { EndpointRecord, OwnerRecord } from '../records/device-record'
import { testDoor, testHub } from '../records/test-hub'
import type { ActivityRow } from './activity'
import {
  activityEndpoint,
  activityMatchesEndpoint,
  isShowableDoorRow,
  latestPerEndpoint,
  mergeActivity,
} from './activity-feed'

const row = (id: string, rest: Partial<ActivityRow> = {}): ActivityRow => ({
  id,
  userId: '1',
  action: 'unlocked',
  moduleId: '4',
  minsAgo: 0,
  ...rest,
})
const at = (minute: number) => new Date(Date.UTC(2026, 2, 1, 10, minute)).toISOString()

test('merged feeds are newest first and hold each event once, the newest copy or the first of equals', () => {
  const merged = mergeActivity([
    row('a', { at: at(1), source: 'fresh' }),
    row('undated', { minsAgo: 1 }),
    row('a', { at: at(1), source: 'old' }),
    row('b', { at: at(2) }),
    row('c', { at: at(0), source: 'old' }),
    row('c', { at: at(3), source: 'fresh' }),
  ])
  expect(merged.map(({ id }) => id)).toEqual(['c', 'b', 'a', 'undated'])
  expect(merged.map(({ source }) => source)).toEqual(['fresh', undefined, 'fresh', undefined])

  const many = Array.from({ length: 1500 }, (_, i) => row(String(i), { at: at(i) }))
  expect(mergeActivity(many).at(-1)?.id).toBe('500')
})

const door = testDoor(1, 'entrance', 0)
const gate = testDoor(2, 'parking', 1)
const car = testDoor(3, 'car', 10)

test.each<{
  name: string
  endpoints: EndpointRecord[]
  grant?: Partial<OwnerRecord>
  row: Partial<ActivityRow>
  found: string | undefined
}>([
  { name: 'the one it names', endpoints: [door, gate], row: { endpointId: 2 }, found: '4:2' },
  { name: 'no other when that is gone', endpoints: [door], row: { endpointId: 2 }, found: undefined },
  { name: 'the garage', endpoints: [door, gate], row: { target: 'garage' }, found: '4:2' },
  { name: 'no garage beside a car', endpoints: [door, car], row: { target: 'garage' }, found: undefined },
  { name: 'the door, when none is named', endpoints: [gate, door], row: {}, found: '4:1' },
  { name: 'the only gate, when none is named', endpoints: [gate], row: {}, found: '4:2' },
  {
    name: 'no gate beside a door that the user may not open',
    endpoints: [door, gate],
    grant: { can_control_door: false },
    row: {},
    found: undefined,
  },
])('a row belongs to $name', ({ endpoints, grant, row: rest, found }) => {
  expect(activityEndpoint(row('a', rest), testHub({ endpoints }, grant))?.id).toBe(found)
})

test('rows about access are never the last use of a door, and belong only to doors that they name', () => {
  const hub = testHub({ endpoints: [door, gate] })
  const granted = row('granted', { kind: 'admin', logKey: 'accessGranted' })
  const rows = [
    granted,
    row('new', { endpointId: 1 }),
    row('gate', { endpointId: 2 }),
    row('old', { endpointId: 1 }),
  ]
  expect(latestPerEndpoint(rows, [hub]).map(({ id }) => id)).toEqual(['new', 'gate'])
  expect(activityMatchesEndpoint(granted, hub, '4:1')).toBe(false)
  expect(activityMatchesEndpoint({ ...granted, endpointId: 1 }, hub, '4:1')).toBe(true)
})

test.each([
  { name: 'a gate', row: { endpointId: 2 }, sensor: false, shown: true },
  { name: 'a door that a sensor watches', row: { endpointId: 1 }, sensor: true, shown: true },
  { name: 'a door that nothing watches', row: { endpointId: 1 }, sensor: false, shown: false },
  { name: 'the system', row: { endpointId: 2, system: true }, sensor: true, shown: false },
] as const)('a closing of $name is shown: $shown', ({ row: rest, sensor, shown }) => {
  const hub = testHub({ endpoints: [door, gate] })
  expect(isShowableDoorRow(row('a', { action: 'locked', ...rest }), hub, sensor)).toBe(shown)
})
