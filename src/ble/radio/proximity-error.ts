import type { BleStackError } from '@/platform'
import type { VerdictCode } from '@/protocol/verdicts'

/** Why the phone can't use its radio now, in words that screens turn into advice. */
export type BleIssue = 'permission_denied' | 'location_off' | 'bt_off'

/**
 * Whether a command may have reached the hub: "pre-write" surely not, "unknown" perhaps, "rejected" and "busy" yes,
 * and the hub did nothing.
 */
export type Delivery = 'pre-write' | 'unknown' | 'rejected' | 'busy'

export class ProximityError extends Error {
  override name = 'ProximityError'
  /** The hub's last answer to the command, also where a later step has failed. */
  verdict?: VerdictCode

  constructor(
    readonly kind: 'failed' | 'unavailable' | 'cancelled',
    message: string,
    readonly issue?: BleIssue,
    readonly delivery: Delivery = 'pre-write',
    /** What the app asked of the radio or the phone when it failed. */
    readonly step?: string,
    /** The failure behind this one. */
    override readonly cause?: unknown,
  ) {
    super(message)
  }
}

/** The end of the wait for a step, as the cause of a `ProximityError`. */
export class TimeUp extends Error {
  override message = 'timed out'
}

/** A step has failed, in the words of the failure behind it. */
export const stepFailed = (step: string, cause: unknown, delivery?: Delivery) =>
  new ProximityError('failed', `${step} ${bleDetail(cause)}`, undefined, delivery, step, cause)

/** The codes and the reason that the radio gave, for example "[201/8] link lost". */
export function bleDetail(error: unknown): string {
  const { errorCode, androidErrorCode, attErrorCode, reason, message } = (error ??
    {}) as Partial<BleStackError>
  const codes = [errorCode, androidErrorCode, attErrorCode].filter(code => code != null)
  return (codes.length > 0 ? `[${codes.join('/')}] ` : '') + (reason || message || String(error))
}

/** What failed in the first place. */
export const rootCause = (error: unknown): unknown =>
  error instanceof ProximityError && error.cause !== undefined ? rootCause(error.cause) : error

const LOST_MIDWAY = 201
/** There was no link when the step began. */
const NOT_CONNECTED = 205

/** What the radio would say of a step over a link that has ended. */
export const notConnected = { errorCode: NOT_CONNECTED, reason: 'not connected' }

export const isNotConnected = (error: unknown) => stackCode(error) === NOT_CONNECTED
export const isLinkLost = (error: unknown) => isNotConnected(error) || stackCode(error) === LOST_MIDWAY

const stackCode = (error: unknown) => (rootCause(error) as Partial<BleStackError> | null)?.errorCode
