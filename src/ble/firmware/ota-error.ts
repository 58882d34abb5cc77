import { ProximityError } from '../radio/proximity-error'

/** Why a firmware update came to nothing. */
export class OtaError extends Error {
  override name = 'OtaError'

  constructor(
    /** "unavailable": the phone can't use its radio now. */
    readonly kind: 'failed' | 'cancelled' | 'unavailable',
    message: string,
    /** The device's own word for why it refused. */
    readonly code?: number,
  ) {
    super(message)
  }
}

export const cancelled = () => new OtaError('cancelled', 'Cancelled')

export function toOtaError(error: unknown): OtaError {
  if (error instanceof OtaError) return error
  const kind = error instanceof ProximityError ? error.kind : 'failed'
  if (kind === 'cancelled') return cancelled()
  return new OtaError(kind, error instanceof Error ? error.message : String(error))
}
