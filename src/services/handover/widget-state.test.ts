import { expect, test } from 'vitest'
import type { ActivityRow } from '@/model/activity/activity'
import type { DoorObservation } from '@/model/door-state/door-observation'
import { type ByHub, hubKey } from '@/model/records/module'
import { testDoor, testHub } from '@/model/records/test-hub'
import { buildWidgetState } from './widget-state'

const NOW = Date.parse('2026-03-01T10:00:00Z')

const hub = testHub({
  id: 4,
  endpoints: [
    testDoor(41, 'entrance', 0, { label: 'Oak door' }),
    testDoor(42, 'parking', 2, { label: 'Gate', config: { pulseMs: 200 } }),
    // Both share a number with the relay that opens the building.
    testDoor(43, 'ac', 0),
    testDoor(44, 'sensor', 0),
    testDoor(45, 'car', 10),
  ],
})
const unready = testHub({ id: 5, device_id: '5', endpoints: [], allowlist_version: null })
const other = testHub({ id: 6, device_id: '6', endpoints: [testDoor(61, 'entrance', 0, { label: 'Shed' })] })

const reading = (door: DoorObservation): ByHub<DoorObservation> => ({
  [hubKey(hub)]: { paired: true, live: true, observedAt: NOW - 1000, ...door },
})

const build = (sources: Partial<Parameters<typeof buildWidgetState>[0]> = {}) =>
  buildWidgetState({
    modules: [hub, unready],
    house: undefined,
    houses: [],
    deviceDoor: {},
    activity: [],
    quickOrder: [],
    bleNearby: {},
    bleRssi: {},
    deviceIds: { a1b2c3d4: 'C0:DE' },
    lang: 'en',
    now: NOW,
    ...sources,
  })

test('widgets get the doors of the house and nothing else that a hub drives', () => {
  const { doors, house } = build({ quickOrder: ['4:41'] })
  expect(house).toEqual({ name: 'Define your house', safe: false, line: '' })
  expect(doors).toMatchObject([
    { key: '4:41', lockId: 'A1B2C3D4', deviceId: 'C0:DE', kind: 'entrance', name: 'Oak door', cmd: null },
    // Remote button 2, for the 300 ms that it needs at least.
    { key: '4:42', kind: 'parking', name: 'Gate', cmd: btoa('\x02\x01\x2c\x80\0\0') },
  ])
  const guest = testHub(
    { endpoints: [testDoor(41, 'entrance', 0), testDoor(42, 'parking', 2)] },
    { role: 'user', can_control_garage: false },
  )
  expect(build({ modules: [guest] }).doors).toMatchObject([{ kind: 'entrance' }])
})

test.each([
  [{ open: false }, 'closed', 'Door closed', NOW + 64_000],
  [{ open: true }, 'open', 'Door open', NOW + 64_000],
  [{ open: true, observedAt: NOW - 70_000 }, 'unknown', 'Door state unknown', 0],
  [{ open: null, pending: true }, 'unknown', 'Door state unknown', 0],
  [{ open: true, paired: false }, 'unknown', '', 0],
])('a door heard of as %o is shown as %s', (door, state, stateLabel, stateExpiresAt) => {
  const [main, gate] = build({ deviceDoor: reading(door), quickOrder: ['4:41'] }).doors
  expect(main).toMatchObject({ state, stateLabel, stateExpiresAt })
  expect(gate).toMatchObject({ state: 'unknown', stateLabel: '', observedAt: null })
})

test('the house is safe while all of its doors are known to be closed', () => {
  const watched = (id: number) =>
    testHub({
      id,
      device_id: `hub${id}`,
      endpoints: [testDoor(id * 10, 'entrance', 0, { label: `Door ${id}` })],
    })
  const houseWith = (...open: (boolean | null)[]) => {
    const modules = open.map((_, i) => watched(i + 1))
    const readings = modules.map((module, i) => [
      hubKey(module),
      { paired: true, live: true, observedAt: NOW, open: open[i] },
    ])
    const { safe, line } = build({ modules, deviceDoor: Object.fromEntries(readings) }).house
    return [safe, line]
  }
  expect(houseWith(false, false)).toEqual([true, 'all doors closed'])
  expect(houseWith(false, null)).toEqual([false, ''])
  expect(houseWith(false, true)).toEqual([false, 'Door 2 is still open'])
  expect(houseWith(true, true, true)).toEqual([false, '3 doors are still open'])
})

test('of what happened at the doors the last three show, in the language of the app', () => {
  let id = 0
  const row = (minutes: number, more: Partial<ActivityRow>): ActivityRow => ({
    id: `${++id}`,
    userId: '1',
    moduleId: '4',
    action: 'unlocked',
    minsAgo: minutes,
    at: new Date(NOW - minutes * 60_000).toISOString(),
    endpointId: 41,
    ...more,
  })
  const activity = [
    row(1, { kind: 'admin', logKey: 'settingsChanged' }),
    row(2, { moduleId: '6' }),
    row(3, { method: 'keypad' }),
    row(4, { endpointId: 42, button: 'stop', approx: true }),
    // Closes by itself, which is no news without a sensor.
    row(5, { action: 'locked' }),
    row(6, { endpointId: 42, action: 'locked' }),
    row(7, {}),
  ]
  const houses = [{ id: 1, name: 'Home', address: '', my_role: 'owner' as const, members: [] }]
  const there = { ...other, houseId: 2 }
  const { activity: shown, house } = build({ modules: [hub, there], house: houses[0], houses, activity })
  expect(house.name).toBe('Home')
  expect(shown).toEqual([
    { title: 'Oak door opened via keypad', kind: 'entrance', at: NOW - 3 * 60_000 },
    { title: '“Stop” command sent to Gate', kind: 'parking', at: 0 },
    { title: 'Close command sent to Gate', kind: 'parking', at: NOW - 6 * 60_000 },
  ])
  const { rtl, labels } = build({ lang: 'fa' })
  expect(rtl).toBe(true)
  expect(labels.ago.min).toContain('{n}')
  expect(labels.open).toBe('باز')
})
