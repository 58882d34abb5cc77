import type { BleStackError } from '@/platform'
import type { VerdictCode } from '@/protocol/verdicts'

/** Why the phone can't use its radio now, in words that screens turn into advice. */
export type BleIssue = 'permission_denied' | 'location_off' | 'bt_off'

/**
 * Whether a command may have reached the hub: "pre-write" surely not, "unknown" perhaps, "rejected" and "busy" yes,
 * and the hub did nothing.
 */
export type Delivery = 'pre-write' | 'unknown' | 'rejected' | 'busy'

/**
 * Why an operation failed, by the error's message or the step that failed. These words count nowhere else. What isn't here
 * is told by `issue` and `delivery`, else as a hub out of reach.
 */
const REASONS = {
  'Lock not found nearby': 'not found',
  'app-update-required': 'app outdated',
  'credential setup timed out': 'no signature',
  'credential cache timed out': 'no signature',
  sign: 'no signature',
  'signer repair': 'no signature',
  'rejected-auth': 'not authorized',
  'rejected-proto': 'refused',
  'rejected-hours': 'outside hours',
  'rejected-hours-clock': 'no clock',
} as const

/** Holds whoever raises such an error to its words. */
export type KnownFailure = keyof typeof REASONS
export type Reason = (typeof REASONS)[KnownFailure]

const reasonOf = (words = '') => (REASONS as Partial<Record<string, Reason>>)[words]

export class ProximityError extends Error {
  override name = 'ProximityError'
  readonly why: Reason | undefined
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
    this.why = reasonOf(message) ?? reasonOf(step)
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
