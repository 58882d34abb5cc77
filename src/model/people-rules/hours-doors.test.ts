import { expect, test } from 'vitest'
import type { AccessHours } from '../access-hours'
import { door, gate, hub, person } from '../records/test-people'
import { alarmSensorDoor, hoursDoors, hoursNeedLockUpdate, inviteHoursTargets } from './hours-doors'

test('hours need doors that the server knows and a hub that it keeps hours for', () => {
  const doors = [door(7), gate(8), door(9, { kind: 'ac', action: 10 })]
  expect(hoursDoors(hub(1, doors, { hoursVersion: null })).map(d => d.id)).toEqual(['7', '8'])
  expect(hoursDoors(hub(1, doors), { canDoor: true, canGarage: false }).map(d => d.id)).toEqual(['7'])
  expect(hoursDoors(hub(1, doors, { hoursVersion: undefined }))).toEqual([])
  expect(hoursDoors(hub(1, []))).toEqual([])
})

test('an invitation gives hours to its chosen doors, hub by hub', () => {
  const first = hub(1, [door(7), gate(8), door(9, { kind: 'ac', action: 10 })])
  const second = hub(2, [door(3)])
  const rows = [first, hub(4, [door(6)], { hoursVersion: undefined }), second].flatMap(module =>
    module.endpoints.map(endpoint => ({ endpoint, module })),
  )
  expect(inviteHoursTargets(rows, ['1:8', '1:9', '4:6', '2:3'])).toEqual([
    { module: first, doors: [{ id: '8', label: 'Door 8' }] },
    { module: second, doors: [{ id: '3', label: 'Door 3' }] },
  ])
})

test('only a chosen entrance at the main relay can sound the alarm', () => {
  const doors = [door(7), gate(8)]
  expect(alarmSensorDoor(hub(1, doors, { sensorEndpointId: 7 }), ['7', '8'])).toBe('7')
  expect(alarmSensorDoor(hub(1, doors, { sensorEndpointId: 7 }), ['8'])).toBeUndefined()
  expect(alarmSensorDoor(hub(1, doors, { sensorEndpointId: 8 }), ['7', '8'])).toBeUndefined()
})

const range = { days: 127, start: 0, end: 60 }

test.each<[number | undefined, AccessHours, boolean]>([
  [undefined, { 7: [range] }, false],
  [1, { 7: [range] }, false],
  [36, { 7: [range] }, true],
  [36, { 7: [] }, false],
  [37, { 7: [range] }, false],
])('a hub with firmware %s and the hours %j needs an update: %s', (version, hours, needs) => {
  const someone = person('5', ['1'], { accessHours: { 1: hours } })
  const firmware: Record<string, number> = version === undefined ? {} : { a1b2c3d4: version }
  expect(hoursNeedLockUpdate(someone, [hub(1, [])], new Set(['1']), firmware)).toBe(needs)
})
