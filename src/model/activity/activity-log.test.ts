import { expect, test } from 'vitest'
import { type TextKey, tr } from '@/i18n/i18n'
import { testDoor, testHub } from '../records/test-hub'
import type { ActivityRow, AdminRow, LogKey } from './activity'
import { adminLogKey, adminRowDoor, keypadAttemptText } from './activity-log'

const door = testDoor(1, 'entrance', 0)
const gate = testDoor(2, 'parking', 1)
const house = testHub({ endpoints: [door, gate] })

const row = (logKey: LogKey, rest: Partial<ActivityRow> = {}): AdminRow => ({
  id: 'ev-1',
  userId: '2',
  action: 'locked',
  kind: 'admin',
  moduleId: '4',
  minsAgo: 0,
  logKey,
  ...rest,
})

// What the actor reads, and what everybody else reads.
test.each<{ row: AdminRow; mine: string; theirs: string }>([
  { row: row('accessGranted', { targetUserId: 3 }), mine: 'accessGrantedSelf', theirs: 'accessGranted' },
  { row: row('accessGranted', { targetUserId: 2 }), mine: 'accessGrantedOwnYou', theirs: 'accessGrantedOwn' },
  { row: row('accessRevoked', { left: true }), mine: 'leftYou', theirs: 'left' },
  {
    row: row('accessChanged', { selfActed: true, transfer: true }),
    mine: 'handedOverYou',
    theirs: 'handedOver',
  },
  { row: row('houseMemberRemoved', { left: true }), mine: 'houseMemberLeftSelf', theirs: 'houseMemberLeft' },
  {
    row: row('accessChanged', { userId: 'unknown', userName: 'Neda', targetUserId: 3, targetName: 'Neda ' }),
    mine: 'accessChangedOwnYou',
    theirs: 'accessChangedOwn',
  },
  { row: row('autoCloseNoAnswer'), mine: 'autoCloseNoAnswer', theirs: 'autoCloseNoAnswer' },
  { row: row('doorOpenedManual'), mine: 'doorOpenedManual', theirs: 'doorOpenedManual' },
  {
    row: row('settingsChanged', { settingsKind: 'armedBySchedule' }),
    mine: 'settings.armedBySchedule',
    theirs: 'settings.armedBySchedule',
  },
  {
    row: row('settingsChanged', { settingsKind: 'sensorRemoved', endpointId: 2 }),
    mine: 'settings.sensorRemovedSelf',
    theirs: 'settings.sensorRemoved',
  },
  {
    row: row('settingsChanged', { settingsKind: 'sensorRemoved', endpointId: 9 }),
    mine: 'settings.sensorRemovedNoDoorSelf',
    theirs: 'settings.sensorRemovedNoDoor',
  },
])('$row.logKey reads as $mine to its actor and as $theirs to others', ({ row, mine, theirs }) => {
  expect(adminLogKey(row, true, house)).toBe(`activity.log.${mine}`)
  expect(adminLogKey(row, false, house)).toBe(`activity.log.${theirs}`)
})

test.each<{ row: AdminRow; key: TextKey; text: string }>([
  {
    row: row('keypadWrong', { digits: '1234', overflow: true }),
    key: 'activity.log.keypadWrong',
    text: 'Wrong code entered on the keypad: \u20661234…\u2069',
  },
  {
    row: row('keypadWrong'),
    key: 'activity.log.keypadWrong',
    text: 'Wrong code entered on the keypad: \u2066—\u2069',
  },
  {
    row: row('keypadLocked', { count: 3 }),
    key: 'activity.log.keypadLocked',
    text: 'Keypad paused after several wrong codes (\u2066×3\u2069)',
  },
  {
    row: row('keypadInactive', { userId: 'unknown', codeLabel: 'Cleaner' }),
    key: 'activity.log.keypadInactive',
    text: 'Cleaner’s code was used outside its allowed time',
  },
])('at the keypad: $text', ({ row, key, text }) => {
  expect(keypadAttemptText(row, key, 'Somebody', tr)).toBe(text)
})

test('a row speaks of the door that it names, else of those that the grant covers', () => {
  const doorOf = (rest: Partial<ActivityRow>, module = house) =>
    adminRowDoor(row('accessGranted', rest), module)
  expect(doorOf({ endpointId: 2 })).toBe('Parking')
  expect(doorOf({ target: 'door' })).toBe('Entrance')
  expect(doorOf({})).toBe('Entrance · Parking')
  expect(doorOf({ scope: { canDoor: false, canGarage: true } })).toBe('Parking')
  expect(adminRowDoor(row('deviceRemoved', { deviceName: 'Old hub' }), undefined)).toBe('Old hub')
})

test('a door that stayed shut is not said to have moved', () => {
  const guestsHub = testHub({ endpoints: [door, gate] }, { role: 'user', can_control_garage: false })
  expect(adminRowDoor(row('doorOpenedManual', { endpointId: 1 }), guestsHub)).toBe('Entrance')
  expect(adminRowDoor(row('doorOpenedManual', { endpointId: 2 }), guestsHub)).toBe('Hub')
  expect(adminRowDoor(row('autoCloseStillOpen', { endpointId: 9 }), house)).toBe('Hub')
})
