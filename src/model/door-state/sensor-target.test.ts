import { expect, test } from 'vitest'
import type { DeviceRecord } from '../records/device-record'
import { testDoor, testHub } from '../records/test-hub'
import { currentSensorTarget, type SensorTarget, sameSensorTarget, spotLabel } from './sensor-target'

const entrance = testDoor(1, 'entrance', 0)
const gate = testDoor(2, 'parking', 1)
const spot = (label: string) => ({ ...testDoor(3, 'sensor', 20), label, place: 'home' as const })
const atHome = (label = ''): SensorTarget => ({ kind: 'spot', label, place: 'home' })
const door = (endpointId: number): SensorTarget => ({ kind: 'door', endpointId })

test.each<[string, Partial<DeviceRecord>, number | undefined, SensorTarget]>([
  ['a linked gate', { endpoints: [entrance, gate], sensor_endpoint: 2 }, 1, door(2)],
  ['no link: the main door', { endpoints: [gate, entrance] }, 2, door(1)],
  ['a link to a door that is gone', { endpoints: [entrance, gate], sensor_endpoint: 9 }, 2, door(2)],
  ['no door at all', { endpoints: [spot('')] }, undefined, atHome()],
  ['a spot with its place’s name', { endpoints: [spot('خانه ۲')], sensor_endpoint: 3 }, 1, atHome()],
  ['a spot with a name', { endpoints: [spot('Home office')], sensor_endpoint: 3 }, 1, atHome('Home office')],
])('what a sensor watches: %s', (_, sent, fallback, target) => {
  expect(currentSensorTarget(testHub(sent), fallback)).toEqual(target)
})

test('spots are the same but for blanks around the name, which an unnamed one takes from its place', () => {
  expect(sameSensorTarget(atHome(' Attic '), atHome('Attic'))).toBe(true)
  expect(sameSensorTarget(atHome(), door(1))).toBe(false)
  expect(sameSensorTarget(door(2), door(1))).toBe(false)
  expect(spotLabel({ kind: 'spot', label: '  ', place: 'building' })).toBe('Front door')
})
