import { expect, test } from 'vitest'
import { person } from '../records/test-people'
import type { ActivityRow, EventRecord } from './activity'
import { eventToActivity } from './activity-events'
import { settingsKindOf } from './activity-settings'

const NOW = Date.parse('2026-03-01T10:00:00Z')
const reza = person('2', [], { handle: '989121110002' })
const rowOf = (
  event_type: string,
  event_data: EventRecord['event_data'] = {},
  rest: Partial<EventRecord> = {},
) =>
  eventToActivity(
    { id: 5, event_type, event_data, user: '2', created_at: '2026-03-01T09:57:01Z', ...rest },
    '4',
    [reza],
    NOW,
  )

test.each<{ type: string; data?: Record<string, unknown>; row: Partial<ActivityRow> }>([
  { type: 'door_unlock', row: { action: 'unlocked', auto: false } },
  { type: 'door_unlock', data: { button: 'open' }, row: { action: 'unlocked', button: undefined } },
  {
    type: 'door_unlock',
    data: { button: 'stop' },
    row: { action: 'locked', button: 'stop', system: undefined },
  },
  {
    type: 'door_unlock',
    data: { method: 'auto_close', closed_confirmed: true },
    row: { action: 'locked', auto: true, autoClose: true, autoClosedDone: true, method: undefined },
  },
  { type: 'DOOR_LOCK', row: { action: 'locked', system: undefined } },
  { type: 'unlock_failed', row: { action: 'locked', system: true } },
  { type: 'unlock_denied', row: { kind: 'admin', logKey: 'unlockDenied', system: undefined } },
  {
    type: 'keypad_attempt',
    data: { outcome: 'locked', count: 3 },
    row: { logKey: 'keypadLocked', count: 3 },
  },
  { type: 'keypad_attempt', data: { outcome: 'constructor' }, row: { logKey: 'keypadWrong' } },
  { type: 'keypad_attempt', data: { outcome: 'wrong', digits: '123456789' }, row: { digits: undefined } },
  { type: 'auto_close_missed', data: { reason: 'no_nonce' }, row: { logKey: 'autoCloseOffline' } },
  { type: 'door_manual', row: { logKey: 'doorClosedManual', target: 'door' } },
  { type: 'door_manual', data: { open: true }, row: { logKey: 'doorOpenedManual' } },
  { type: 'unheard_of', row: { action: 'locked', system: true } },
])('the event $type with $data', ({ type, data, row }) => {
  expect(rowOf(type, data)).toMatchObject({ id: 'ev-5', userId: '2', moduleId: '4', minsAgo: 2, ...row })
})

test.each([
  { name: 'by id', event: { user: '2' }, userId: '2' },
  {
    name: 'by phone number',
    event: { user: '989121110002', user_name: '989121110002' },
    userId: '2',
    shown: /0912 111 0002/,
  },
  { name: 'somebody unknown', event: { user: '7', user_name: ' Neda ' }, userId: 'unknown', shown: /^Neda$/ },
  {
    name: "somebody's number that is not their handle",
    event: { user: '7', user_name: '989121110003' },
    userId: 'unknown',
  },
])('the actor is found: $name', ({ event, userId, shown }) => {
  const row = rowOf('door_unlock', {}, event)
  expect(row.userId).toBe(userId)
  expect(row.userName ?? '').toMatch(shown ?? /^$/)
})

test.each([
  { data: { can_control_door: false, can_control_garage: true }, scope: { canDoor: false, canGarage: true } },
  { data: { changed: { can_control_door: [true, false] } }, scope: { canDoor: false, canGarage: true } },
  { data: { changed: { can_control_door: [false, true] } }, scope: undefined },
])('a change of $data tells the doors $scope', ({ data, scope }) => {
  expect(rowOf('access_changed', data).scope).toEqual(scope)
})

test.each([
  { data: { changed: { name: ['A', 'B'] } }, change: { kind: 'renamedDevice', from: 'A', to: 'B' } },
  { data: { changed: { name: ['A', 'B'] }, keypad: 1 }, change: undefined },
  {
    data: { changed: { name: ['A', ' '], label: ['C', 'D'] }, endpoint_id: 7 },
    change: { kind: 'renamedDoor', from: 'C', to: 'D' },
  },
  { data: { changed: { door_armed: [false, true] }, by: 'schedule' }, change: { kind: 'armedBySchedule' } },
  { data: { changed: { door_armed: [true, false] } }, change: { kind: 'disarmed' } },
  { data: { changed: { sensor_endpoint: [7, null] } }, change: { kind: 'sensorRemoved', endpointId: 7 } },
  { data: { changed: { sensor_endpoint: [null, 7] } }, change: { kind: 'sensorLinked' } },
  { data: { endpoint_removed: 7, changed: { auto_close_enabled: [false, true] } }, change: undefined },
  {
    data: { changed: { auto_close_secs: [60, 0] }, code_added: 3, target_name: 'Neda' },
    change: { kind: 'codeAdded', label: 'Neda' },
  },
  { data: { reason: 'reset', endpoint_added: 7 }, change: undefined },
])('the settings change $data is $change', ({ data, change }) => {
  expect(settingsKindOf(data)).toEqual(change)
})
