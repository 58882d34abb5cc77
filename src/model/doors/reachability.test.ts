import { expect, test } from 'vitest'
import type { CommandAction } from '@/protocol/lock-protocol'
import { testDoor, testHub } from '../records/test-hub'
import {
  canDispatchFirmwareAction,
  canUnlockEndpoint,
  nearestModule,
  nearestModules,
  reachVia,
} from './reachability'

const NOW = 1_000_000
const door = testDoor(1, 'entrance', 0)
const gate = testDoor(2, 'parking', 1)
const car = testDoor(3, 'car', 10)

test.each([
  { name: 'heard just now', heardAgo: 14_999, reach: 'near' },
  { name: 'heard long ago', heardAgo: 15_000, reach: undefined },
  { name: 'heard before the clock was set back', heardAgo: -3_600_000, reach: undefined },
  { name: 'opened just now', okAgo: 29_999, reach: 'near' },
  { name: 'heard, Bluetooth off', heardAgo: 0, bleOn: false, reach: undefined },
  { name: 'heard, but without a key list', heardAgo: 0, lists: 0, reach: undefined },
  { name: 'online, Bluetooth off', online: true, bleOn: false, reach: 'online' },
])('a hub $name is $reach', ({ heardAgo, okAgo, online = false, bleOn = true, lists = 1, reach }) => {
  const at = (ago?: number) => (ago === undefined ? undefined : NOW - ago)
  const hub = testHub({ allowlist_version: lists })
  expect(reachVia(hub, at(okAgo), at(heardAgo), online, bleOn, NOW)).toBe(reach)
})

test.each([
  { name: 'an owner', endpoints: [door, gate], grant: {}, allowed: [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 17] },
  {
    name: 'a car owner',
    endpoints: [car],
    grant: { can_manage_settings: false },
    allowed: [0, 1, 2, 3, 4, 10, 11, 12],
  },
  {
    name: 'a garage guest',
    endpoints: [door, gate],
    grant: { can_control_door: false, can_manage_settings: false },
    allowed: [1, 2, 3, 4],
  },
  {
    name: 'who has no relay door',
    endpoints: [gate],
    grant: { can_control_garage: false, can_manage_settings: false },
    allowed: [],
  },
])('$name may send the commands $allowed', ({ endpoints, grant, allowed }) => {
  const hub = testHub({ endpoints }, grant)
  const sent = Array.from({ length: 32 }, (_, action) => action as CommandAction)
  expect(sent.filter(action => canDispatchFirmwareAction(hub, action))).toEqual(allowed)
})

test('nobody opens a spot that only a sensor watches', () => {
  const hub = testHub({ endpoints: [gate, testDoor(5, 'sensor', 20)] })
  expect(hub.endpoints.map(endpoint => canUnlockEndpoint(hub, endpoint))).toEqual([true, false])
})

test('the nearest hubs are those within 6 dB of the strongest that was heard lately', () => {
  const hubs = [1, 2, 3, 4, 5].map(id => testHub({ id }))
  const heard = (rssi: number, ago = 0) => ({ rssi, at: NOW - ago })
  const samples = { 1: heard(-66), 2: heard(-60), 3: heard(-60), 4: heard(-67), 5: heard(-40, 15_001) }
  expect(nearestModule(hubs, samples, -200, NOW)?.id).toBe('2')
  expect(nearestModules(hubs, samples, -200, undefined, NOW)).toEqual(['1', '2', '3'])
  expect(nearestModule(hubs, samples, id => (id === '4' ? -70 : -50), NOW)?.id).toBe('4')
  expect(nearestModule(hubs, {}, -200, NOW)).toBeUndefined()
})
