/** A hub's answer to a signed command. The server gives the same codes for the commands that it relays. */
export type VerdictCode = 1 | 2 | 3 | 4 | 5 | 6 | 8 | 12 | 13 | 16 | 17 | 18

export const RESULT_ACCEPTED = 1
/** The key is not on the hub's list. */
export const RESULT_UNKNOWN_KEY = 2
/** The hub can't read the command, or doesn't know it. */
export const RESULT_REJECTED = 3
/** Refused, but the same command may pass with a fresh nonce. */
export const RESULT_TRY_AGAIN = 4
/** The signature did not hold; with a fresh nonce it may. */
export const RESULT_UNAUTHENTICATED = 5
/** The key may not do that. */
export const RESULT_REFUSED = 6
export const RESULT_BUSY = 8
export const RESULT_OUTSIDE_HOURS = 12
/** The hub keeps access hours, but its clock is not set. */
export const RESULT_HOURS_NO_CLOCK = 13

/** All that a hub can answer to any command. */
const VERDICTS: readonly number[] = [
  RESULT_ACCEPTED,
  RESULT_UNKNOWN_KEY,
  RESULT_REJECTED,
  RESULT_TRY_AGAIN,
  RESULT_UNAUTHENTICATED,
  RESULT_REFUSED,
  RESULT_BUSY,
  RESULT_OUTSIDE_HOURS,
  RESULT_HOURS_NO_CLOCK,
]

/** Whether a hub may answer this to a command with these soft answers. */
export const isVerdict = (code: number, softCodes: readonly VerdictCode[] = []): code is VerdictCode =>
  VERDICTS.includes(code) || softCodes.some(soft => soft === code)

// Soft answers: success for the one command that they belong to, meaningless for any other.
export const BLE_RESULT_SENSOR_SEARCHING = 16
export const BLE_RESULT_SENSOR_RADIO_REBOOT = 17
export const BLE_RESULT_UNPAIR_PENDING = 18
