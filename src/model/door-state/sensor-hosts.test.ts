import { expect, test } from 'vitest'
import type { DeviceRecord } from '../records/device-record'
import { hubKeyOf } from '../records/module'
import { testDoor, testHub } from '../records/test-hub'
import type { DoorObservation } from './door-observation'
import { autoSensorHost, eligibleSensorHosts, nearSensorHosts, sensorWatches } from './sensor-hosts'

const NOW = 1_000_000
const HUB1 = hubKeyOf('HUB1')
const gate = testDoor(2, 'parking', 1)
const hub = (id: number, name: string, sent: Partial<DeviceRecord> = {}) =>
  testHub({ id, name, device_id: `HUB${id}`, endpoints: [gate], ...sent })

test.each<{
  name: string
  firmware?: number
  sent?: Partial<DeviceRecord>
  reading?: DoorObservation
  takes: boolean
}>([
  { name: 'a gate', takes: true },
  { name: 'old firmware', firmware: 12, takes: false },
  { name: 'a car', sent: { endpoints: [gate, testDoor(3, 'car', 10)] }, takes: false },
  {
    name: 'a car that the user may not open',
    sent: {
      endpoints: [gate, testDoor(3, 'car', 10)],
      owners: [{ user: { id: 1 }, can_control_door: false }],
    },
    takes: false,
  },
  { name: 'only a watched spot', sent: { endpoints: [testDoor(3, 'sensor', 20)] }, takes: false },
  { name: 'a paired sensor', reading: { paired: true }, takes: false },
  { name: 'a sensor by the server alone', sent: { sensor_endpoint: 2 }, takes: false },
  {
    name: 'a sensor that it says is gone',
    sent: { sensor_endpoint: 2 },
    reading: { paired: false },
    takes: true,
  },
])('a hub with $name takes a new sensor: $takes', ({ firmware = 13, sent, reading, takes }) => {
  const hosts = eligibleSensorHosts(
    [hub(1, 'Hub', sent)],
    { [HUB1]: firmware },
    reading ? { [HUB1]: reading } : {},
    () => true,
    {},
    NOW,
  )
  expect(hosts.length).toBe(takes ? 1 : 0)
})

test('hubs that hear a sensor come first, then the near ones by name, then the others by signal', () => {
  const hubs = [hub(1, 'Far'), hub(2, 'Faint'), hub(3, 'Unheard'), hub(4, 'B'), hub(5, 'A'), hub(6, 'Zoo')]
  const firmware = Object.fromEntries(hubs.map((_, i) => [`hub${i + 1}`, 20]))
  const heard = (rssi: number) => ({ rssi, at: NOW })
  const samples = { 1: heard(-80), 2: heard(-90), 4: heard(-58), 5: heard(-63) }
  const doors = { hub6: { candidate: true } }
  const hosts = eligibleSensorHosts(hubs, firmware, doors, () => true, samples, NOW)
  expect(hosts.map(({ name }) => name)).toEqual(['Zoo', 'A', 'B', 'Far', 'Faint', 'Unheard'])

  const later = NOW + 15_001
  const ids = (modules: typeof hosts) => modules.map(({ id }) => id)
  expect(ids(nearSensorHosts(hosts, [], doors, samples, undefined, NOW))).toEqual(['5', '4', '2', '1', '6'])
  expect(ids(nearSensorHosts(hosts, ['4'], doors, samples, '3', later))).toEqual(['4', '3', '6'])
  expect(autoSensorHost(hosts, '9')).toBeUndefined()
  expect(autoSensorHost(hosts.slice(0, 1), '9')).toBe('6')
})

test.each([
  {
    name: 'any door, by a server row alone',
    evidence: { serverDoor: true },
    asked: undefined,
    watches: true,
  },
  { name: 'any door, without any sign of a sensor', evidence: {}, asked: undefined, watches: false },
  { name: 'the relay door by default', evidence: { sensorSeen: true }, asked: 1, watches: true },
  { name: 'a gate by default', evidence: { sensorSeen: true }, asked: 2, watches: false },
  { name: 'the linked gate', link: 2, evidence: {}, asked: 2, watches: true },
  { name: 'the relay door beside a link', link: 2, evidence: {}, asked: 1, watches: false },
])('a sensor watches $name: $watches', ({ link, evidence, asked, watches }) => {
  const module = testHub({ endpoints: [testDoor(1, 'entrance', 0), gate], sensor_endpoint: link })
  expect(sensorWatches(module, undefined, asked, evidence)).toBe(watches)
})
