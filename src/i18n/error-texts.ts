import { errorBodyOf } from '@/lib/http-failure'
import type { TextKey } from './dictionaries/dictionary'
import { useLangStore } from './language'
import { tr } from './lookup'

const SERVER_ERRORS = new Map<string, TextKey>([
  ['duplicate_house_name', 'err.duplicateHouseName'],
  ['duplicate_device_name', 'err.duplicateDeviceName'],
  ['name_required', 'err.nameRequired'],
  ['label_required', 'err.labelRequired'],
  ['invalid_endpoints', 'err.invalidEndpoints'],
  ['button_taken', 'err.buttonTaken'],
  ['invalid_buttons', 'err.invalidEndpoints'],
  ['invalid_style', 'err.invalidEndpoints'],
  ['last_endpoint', 'err.lastEndpoint'],
  ['sensor_watching_door', 'err.sensorWatchingDoor'],
  ['device_already_claimed', 'err.deviceAlreadyClaimed'],
  ['device_claimed_by_other', 'err.deviceAlreadyClaimed'],
  ['account_deletion_blocked', 'err.accountDeletionBlocked'],
  ['You can only share until your own access ends.', 'invite.error.pastMyEnd'],
  ['An SMS was just sent. Please try again in a moment.', 'toast.smsCooldown'],
  ['keypad_already_enrolled', 'keypad.err.alreadyEnrolled'],
  ['keypad_not_cleared', 'keypad.err.oldCodes'],
  ['keypad_not_proven', 'keypad.err.notProven'],
  ['keypad_limit', 'keypad.err.limit'],
  ['lock_not_supported', 'keypad.err.lockNotSupported'],
  ['code_limit', 'keypad.err.codeLimit'],
  ['pin_in_use', 'keypad.err.pinInUse'],
  ['user_no_access', 'keypad.err.userNoAccess'],
  ['scope_not_granted', 'keypad.err.scopeNotGranted'],
  ['invalid_pin', 'keypad.pin.length'],
  ['valid_until_in_past', 'keypad.code.untilPast'],
])

/** The text to show for a failed request: on English pages the server's own, which is English, else the fallback. */
export function apiErrorMessage(failure: unknown, fallback = tr('common.error.generic')): string {
  const sent = serverErrorText(errorBodyOf(failure))
  if (!sent) return fallback
  const key = SERVER_ERRORS.get(sent)
  if (key) return tr(key)
  return useLangStore.getState().lang === 'en' ? sent : fallback
}

/** Errors come as `error`, as `detail` or as messages by field. Any other body, such as a page, holds no text. */
function serverErrorText(body: unknown): string | undefined {
  if (typeof body !== 'object' || body === null) return undefined
  const { error, detail } = body as Record<string, unknown>
  const told = error ?? detail
  return told == null
    ? Object.values(body)
        .map(firstText)
        .find(text => text !== undefined)
    : firstText(told)
}

function firstText(value: unknown): string | undefined {
  const first = Array.isArray(value) ? value[0] : value
  return typeof first === 'string' ? first : undefined
}
