import type { BleStackError } from '@/platform'

/** Why the phone can't use its radio now, in words that screens turn into advice. */
export type BleIssue = 'permission_denied' | 'location_off' | 'bt_off'

/**
 * Whether a command may have reached the hub: "pre-write" surely not, "unknown" perhaps, "rejected" and "busy" yes,
 * and the hub did nothing.
 */
export type Delivery = 'pre-write' | 'unknown' | 'rejected' | 'busy'

export class ProximityError extends Error {
  override name = 'ProximityError'

  constructor(
    readonly kind: 'failed' | 'unavailable' | 'cancelled',
    message: string,
    readonly issue?: BleIssue,
    readonly delivery: Delivery = 'pre-write',
  ) {
    super(message)
  }
}

const STEP_TIMEOUT_MS = 10_000

/** Ends the caller's wait for one step of the radio. The step itself can't be ended; what it still brings is dropped. */
export async function withTimeout<T>(
  operation: Promise<T>,
  step: string,
  limitMs = STEP_TIMEOUT_MS,
): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeOut = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new ProximityError('failed', `${step} timed out`)), limitMs)
  })
  try {
    return await Promise.race([operation, timeOut])
  } catch (error) {
    throw error instanceof ProximityError
      ? error
      : new ProximityError('failed', `${step} ${bleDetail(error)}`)
  } finally {
    clearTimeout(timer)
  }
}

/** The codes and the reason that the radio gave, for example "[201/8] link lost". */
export function bleDetail(error: unknown): string {
  const { errorCode, androidErrorCode, attErrorCode, reason, message } = (error ??
    {}) as Partial<BleStackError>
  const codes = [errorCode, androidErrorCode, attErrorCode].filter(code => code != null)
  return (codes.length > 0 ? `[${codes.join('/')}] ` : '') + (reason || message || String(error))
}
