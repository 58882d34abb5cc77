import { expect, test } from 'vitest'
import { ProximityError } from '../radio/proximity-error'
import { describeBleFailure } from './ble-failure'

const failed = (message: string, delivery?: ProximityError['delivery']) =>
  new ProximityError('failed', message, undefined, delivery)

test.each<[ProximityError, isOldAndroid: boolean, messageKey: string, reason: string]>([
  [failed('rejected-auth', 'unknown'), false, 'unlock.err.outcomeUnknown', 'outcome_unknown'],
  [failed('rejected-auth', 'rejected'), true, 'unlock.err.notAuthorized', 'not_authorized'],
  [failed('rejected-hours', 'rejected'), false, 'hours.outsideNow', 'rejected'],
  [failed('actuator-busy', 'busy'), true, 'unlock.err.busy', 'lock_busy'],
  [new ProximityError('unavailable', 'off', 'bt_off'), true, 'unlock.err.btOff', 'bt_off'],
  [failed('Lock not found nearby'), true, 'unlock.err.outOfRangeOldAndroid', 'not_found'],
  [failed('Lock not found nearby'), false, 'unlock.err.notFound', 'not_found'],
  [failed('credential setup timed out'), false, 'unlock.err.outOfRange', 'credential_error'],
  [failed('connect timed out'), false, 'unlock.err.outOfRange', 'connect_failed'],
])('%s (old Android: %s) is told as %s', (error, isOldAndroid, messageKey, reason) => {
  expect(describeBleFailure(error, isOldAndroid)).toEqual({ messageKey, reason })
})
