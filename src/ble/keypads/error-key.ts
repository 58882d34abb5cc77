import { isAxiosError } from 'axios'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { type BleIssue, ProximityError } from '../radio/proximity-error'

const ISSUES: Record<BleIssue, TextKey> = {
  bt_off: 'keypad.err.btOff',
  permission_denied: 'unlock.err.btPermission',
  location_off: 'keypad.err.location',
}

const REFUSALS = new Map<string, TextKey>([
  ['keypad-identity', 'keypad.err.identity'],
  ['keypad-blob', 'keypad.err.blob'],
  ['keypad-firmware', 'keypad.err.keypadFirmware'],
])

/** What to tell somebody whose phone couldn't bring a hub or a keypad what the server has for it. */
export function keypadBleErrorKey(error: unknown, target: 'lock' | 'keypad'): TextKey {
  if (isAxiosError(error)) return 'keypad.err.network'
  if (error instanceof ProximityError) {
    const key = error.issue ? ISSUES[error.issue] : REFUSALS.get(error.message)
    if (key) return key
  }
  return target === 'lock' ? 'keypad.err.lockUnreachable' : 'keypad.err.unreachable'
}

/** Waits for what a hub is brought. Answers what to tell somebody when it didn't take it. */
export const hubProblem = (update: Promise<boolean>): Promise<TextKey | undefined> =>
  update.then(
    isHeld => (isHeld ? undefined : 'keypad.err.lockRefused'),
    failure => keypadBleErrorKey(failure, 'lock'),
  )
