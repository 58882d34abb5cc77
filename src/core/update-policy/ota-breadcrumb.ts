import { httpStatusOf } from '@/lib/http-failure'
import { savedText } from '@/lib/saved-record'

export type OtaStage = 'policy' | 'check' | 'fetch'

const stored = savedText('ota.lastError')
const LONGEST = 120

/** Undefined until the stored text is read or a new one recorded. */
let held: string | undefined
let isRestoring = false

/** The last failure of an app update, as the server hears of it: stage, ":" and detail. */
export function getOtaErrorHeader(): string {
  restore()
  return held ?? ''
}

export function recordOtaError(stage: OtaStage, error: unknown) {
  restore()
  held = `${stage}:${detailOf(error)}`.slice(0, LONGEST)
  stored.write(held).catch(ignore)
}

export function clearOtaError(stage?: OtaStage) {
  restore()
  if (!held || (stage && !held.startsWith(`${stage}:`))) return
  held = ''
  stored.clear().catch(ignore)
}

function detailOf(error: unknown): string {
  const message = (error as Error | null)?.message
  return String(httpStatusOf(error) ?? (message?.replace(/[^\x20-\x7e]+/g, '?') || 'unknown'))
}

function restore() {
  if (isRestoring) return
  isRestoring = true
  stored.read().then(saved => {
    held ??= saved?.slice(0, LONGEST)
  }, ignore)
}

const ignore = () => {}
