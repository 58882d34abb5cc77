import { OtaError } from '@/ble/firmware/ota-error'
import type { TextKey } from '@/i18n/dictionaries/dictionary'

/** Why an update ended without the new version, in the terms that the person is told. */
export type FwError =
  | { kind: 'download' | 'bluetooth' | 'busy' | 'verify' | 'generic' }
  /** With the hub's own word for it. */
  | { kind: 'rejected'; code: number }

/** The image couldn't be had, or belongs to another release than its manifest. */
export class DownloadError extends Error {
  override name = 'DownloadError'
}

const BUSY = 10

export function classifyFwError(error: unknown, imageObtained: boolean): FwError {
  if (!imageObtained || error instanceof DownloadError) return { kind: 'download' }
  if (error instanceof OtaError && error.kind === 'unavailable') return { kind: 'bluetooth' }
  if (error instanceof OtaError && error.code !== undefined)
    return error.code === BUSY ? { kind: 'busy' } : { kind: 'rejected', code: error.code }
  return { kind: error instanceof Error && /verify/i.test(error.message) ? 'verify' : 'generic' }
}

export const fwErrorKey = ({ kind }: FwError): TextKey => `fw.err.${kind}`
