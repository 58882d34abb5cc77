import type { TextKey } from '@/i18n/dictionaries/dictionary'
import type { BleIssue, ProximityError, Reason } from '../radio/proximity-error'

/** What the person reads, and what the server gets as the reason. */
export interface BleFailure {
  messageKey: TextKey
  reason: string
}

const OF_ISSUE: Record<BleIssue, BleFailure> = {
  location_off: { messageKey: 'unlock.err.locationOff', reason: 'location_off' },
  permission_denied: { messageKey: 'unlock.err.btPermission', reason: 'permission_denied' },
  bt_off: { messageKey: 'unlock.err.btOff', reason: 'bt_off' },
}

const OUT_OF_RANGE: BleFailure = { messageKey: 'unlock.err.outOfRange', reason: 'connect_failed' }

const OF_REASON: Record<Reason, BleFailure> = {
  'not found': { messageKey: 'unlock.err.notFound', reason: 'not_found' },
  // A hold has words of its own for these two.
  'app outdated': OUT_OF_RANGE,
  'no signature': { messageKey: 'unlock.err.outOfRange', reason: 'credential_error' },
  'not authorized': { messageKey: 'unlock.err.notAuthorized', reason: 'not_authorized' },
  refused: { messageKey: 'unlock.err.rejected', reason: 'rejected' },
  'outside hours': { messageKey: 'hours.outsideNow', reason: 'rejected' },
  'no clock': { messageKey: 'hours.lockClock', reason: 'rejected' },
}

/** Before Android 12 a phone hears no hubs while its location switch is off, whatever it says of the reason. */
export function describeBleFailure(error: ProximityError, isOldAndroid: boolean): BleFailure {
  const { kind, why, issue, delivery } = error
  if (delivery === 'unknown') return { messageKey: 'unlock.err.outcomeUnknown', reason: 'outcome_unknown' }
  if (issue) return OF_ISSUE[issue]
  if (kind === 'unavailable') return { messageKey: 'unlock.err.bluetooth', reason: 'ble_unavailable' }
  if (delivery === 'busy') return { messageKey: 'unlock.err.busy', reason: 'lock_busy' }
  const failure = why ? OF_REASON[why] : OUT_OF_RANGE
  const isUnheard = ['unlock.err.notFound', 'unlock.err.outOfRange'].includes(failure.messageKey)
  return isOldAndroid && isUnheard ? { ...failure, messageKey: 'unlock.err.outOfRangeOldAndroid' } : failure
}
