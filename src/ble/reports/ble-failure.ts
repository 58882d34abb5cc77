import type { TextKey } from '@/i18n/dictionaries/dictionary'
import type { BleIssue, ProximityError } from '../radio/proximity-error'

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

const OF_REFUSAL: Record<string, BleFailure | undefined> = {
  'rejected-auth': { messageKey: 'unlock.err.notAuthorized', reason: 'not_authorized' },
  'rejected-proto': { messageKey: 'unlock.err.rejected', reason: 'rejected' },
  'rejected-hours': { messageKey: 'hours.outsideNow', reason: 'rejected' },
  'rejected-hours-clock': { messageKey: 'hours.lockClock', reason: 'rejected' },
}

/** Before Android 12 a phone hears no hubs while its location switch is off, whatever it says of the reason. */
export function describeBleFailure(error: ProximityError, isOldAndroid: boolean): BleFailure {
  const { kind, message, issue, delivery } = error
  if (delivery === 'unknown') return { messageKey: 'unlock.err.outcomeUnknown', reason: 'outcome_unknown' }
  if (issue) return OF_ISSUE[issue]
  if (kind === 'unavailable') return { messageKey: 'unlock.err.bluetooth', reason: 'ble_unavailable' }
  if (delivery === 'busy') return { messageKey: 'unlock.err.busy', reason: 'lock_busy' }
  const refusal = OF_REFUSAL[message]
  if (refusal) return refusal

  const reason = reasonOf(message)
  if (isOldAndroid) return { messageKey: 'unlock.err.outOfRangeOldAndroid', reason }
  return { messageKey: reason === 'not_found' ? 'unlock.err.notFound' : 'unlock.err.outOfRange', reason }
}

function reasonOf(message: string) {
  if (message.startsWith('Lock not found')) return 'not_found'
  return message.startsWith('credential ') ? 'credential_error' : 'connect_failed'
}
