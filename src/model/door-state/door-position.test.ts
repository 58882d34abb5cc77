/*
 * Checks how a sensor reading becomes the position and text key of an endpoint, and that only the
 * endpoint the sensor is linked to gets one. The readings vary one fresh, closed observation by
 * age, pairing, silence and pending state.
 */
import { expect, test } from 'vitest'
import { testDoor, testHub } from '../records/test-hub'
import type { DoorObservation } from './door-observation'
import { endpointPosition, endpointStateKey, withSensorLink } from './door-position'

const NOW = 1_000_000
const hub = testHub({
  endpoints: [testDoor(1, 'entrance', 0), testDoor(2, 'parking', 1)],
  sensor_endpoint: 1,
})
const [door, gate] = hub.endpoints as [(typeof hub.endpoints)[0], (typeof hub.endpoints)[0]]
/**
 * At 64_999 ms this is the oldest reading that still counts as fresh; the limit of 65_000 is
 * exclusive.
 */
const closed: DoorObservation = { open: false, paired: true, live: true, observedAt: NOW - 64_999 }

// Age matters only where live is required. There a reading even 1 ms ahead of now is not fresh,
// and silence wins over pending.
test.each<{ name: string; reading: DoorObservation; live?: boolean; key?: string }>([
  { name: 'current', reading: closed, live: true, key: 'door.closed' },
  { name: 'old', reading: { ...closed, observedAt: NOW - 65_000 }, key: 'door.closed' },
  {
    name: 'old, where only live counts',
    reading: { ...closed, observedAt: NOW - 65_000 },
    live: true,
    key: 'door.unknown',
  },
  {
    name: 'from the future, where only live counts',
    reading: { ...closed, observedAt: NOW + 1 },
    live: true,
    key: 'door.unknown',
  },
  { name: 'of a hub without a sensor', reading: { open: false }, key: undefined },
  { name: 'of a silent sensor', reading: { ...closed, silent: true }, key: 'door.unknown' },
  { name: 'still awaited', reading: { paired: true, pending: true }, key: 'door.checking' },
  {
    name: 'awaited of a silent sensor',
    reading: { paired: true, pending: true, silent: true },
    key: 'door.unknown',
  },
])('a reading $name shows as $key', ({ reading, live, key }) => {
  expect(endpointStateKey(hub, door, reading, NOW, live)).toBe(key)
  expect(endpointStateKey(hub, gate, reading, NOW, live)).toBeUndefined()
})

// Without a link doorContact is undefined, and the endpoint's action decides instead.
test('the sensor moves with its link, and back to the relay door without one', () => {
  const positions = (link?: number) =>
    withSensorLink(hub, link).endpoints.map(endpoint => endpointPosition(endpoint, closed, NOW).position)
  expect(positions(2)).toEqual(['unknown', 'closed'])
  expect(positions()).toEqual(['closed', 'unknown'])
  // Linking works on copies, so the shared hub keeps its own link after both calls.
  expect(door.doorContact).toBe(true)
})
