import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { toAsciiDigits } from '@/lib/ascii-digits'
import { parseRfCode, type RemoteAction, RF_MAX_T_US, RF_MIN_T_US } from '@/protocol/commands'
import type { Endpoint } from '../records/endpoint'
import { isRemoteGate } from './door-buttons'
import { REMOTE_BUTTONS } from './door-channel'

/** How saving or clearing a button's radio code ended, on the hub and on the server. */
export type RadioCodeResult =
  'sent' | 'failed' | 'invalid' | 'needs-pin' | 'pin-expired' | 'lock-only' | 'offline' | 'server-error'

/** The hub did as it was told, whatever the server knows of it. */
export const hasHubChanged = (result: RadioCodeResult) =>
  result === 'sent' || result === 'lock-only' || result === 'pin-expired'

/** A remote button of a hub that can send a radio code instead of pressing the gate's remote board. */
export interface TransmitterButtonRow {
  action: RemoteAction
  door?: Endpoint
  /** The hub holds a code for it. */
  on: boolean
}

export type RadioFormCheck =
  | {
      ok: true
      /** Lower-case hexadecimal digits. */
      code: string
      /** Bit period in µs. */
      t: number
    }
  | { ok: false; field: 'code' | 'period' }

/**
 * The buttons that have a gate, a code on the hub (a bit in `learned`) or one that was saved. A button that is one
 * gate's own and another's second belongs to the first.
 */
export function transmitterButtons(
  endpoints: Endpoint[],
  saved: Partial<Record<number, unknown>>,
  learned: number,
): TransmitterButtonRow[] {
  const gates = endpoints.filter(endpoint => isRemoteGate(endpoint) && endpoint.endpointId > 0)
  return REMOTE_BUTTONS.flatMap(action => {
    const door =
      gates.find(gate => gate.action === action) ??
      gates.find(gate => gate.buttons?.some(button => button.action === action))
    const on = (learned & (1 << (action - 1))) !== 0
    return door || on || saved[action] ? [{ action, on, ...(door && { door }) }] : []
  })
}

export const showTransmitterRow = (endpoints: Endpoint[], learned: number) =>
  transmitterButtons(endpoints, {}, learned).length > 0

/** What stays of the text in the code's field with each letter that is typed. */
export const cleanCodeInput = (text: string) =>
  toAsciiDigits(text)
    .replace(/^\s*0x/i, '')
    .toUpperCase()
    .replace(/[^0-9A-F]/g, '')
    .slice(0, 6)

export const cleanPeriodInput = (text: string) => toAsciiDigits(text).replace(/\D/g, '').slice(0, 3)

export function checkRadioForm(code: string, period: string): RadioFormCheck {
  const digits = toAsciiDigits(code).trim()
  if (parseRfCode(digits) === undefined) return { ok: false, field: 'code' }
  const typed = toAsciiDigits(period).trim()
  const t = /^\d+$/.test(typed) ? Number(typed) : 0
  return t >= RF_MIN_T_US && t <= RF_MAX_T_US
    ? { ok: true, code: digits.replace(/^0x/i, '').toLowerCase(), t }
    : { ok: false, field: 'period' }
}

/** [after saving, after clearing]; without a PIN the page asks for it and says nothing. */
const MESSAGES: Record<RadioCodeResult, [TextKey, TextKey] | undefined> = {
  sent: ['doors.radioSaved', 'doors.radioCleared'],
  'lock-only': ['doors.radioLockOnly', 'doors.radioClearLockOnly'],
  'pin-expired': ['doors.radioLockOnly', 'doors.radioClearLockOnly'],
  'needs-pin': undefined,
  offline: ['transmitter.pin.offline', 'transmitter.pin.offline'],
  'server-error': ['common.error.generic', 'common.error.generic'],
  invalid: ['doors.radioInvalid', 'doors.radioInvalid'],
  failed: ['doors.radioFailed', 'doors.radioFailed'],
}

export const radioResultMessage = (result: RadioCodeResult, clearing: boolean): TextKey | undefined =>
  MESSAGES[result]?.[clearing ? 1 : 0]

/** As the button is marked on the remote board. */
export { remoteLetter as letterOf } from './door-channel'
