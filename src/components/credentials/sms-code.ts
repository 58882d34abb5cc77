import { useEffect, useEffectEvent } from 'react'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { toAsciiDigits } from '@/lib/ascii-digits'
import { httpStatusOf, isNetworkError } from '@/lib/http-failure'
import { smsReader } from '@/platform'

export const CODE_LENGTH = 5
/** Before another code may be asked for, where the server names no time. */
export const RESEND_WAIT_S = 60

export const codeInMessage = (message: string): string | undefined =>
  new RegExp(`\\d{${CODE_LENGTH}}`).exec(toAsciiDigits(message))?.[0]

/** Takes the code out of an arriving SMS. A reader may stop after one message, so each new request starts it anew. */
export function useSmsCode(requestedFor: number | null, onCode: (code: string) => void) {
  const receive = useEffectEvent((status: string, message: string | null) => {
    const code = status === 'success' ? codeInMessage(message ?? '') : undefined
    if (code) onCode(code)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new request restarts the reader
  useEffect(() => {
    if (!smsReader) return
    const stop = smsReader.subscribe(({ status, message }) => receive(status, message))
    smsReader.requestPhoneNumber().catch(() => {})
    return stop
  }, [requestedFor])
}

/** Why a code was not accepted. */
export function codeFailure(error: unknown): TextKey {
  if (isNetworkError(error)) return 'login.error.network'
  const status = httpStatusOf(error) ?? 500
  return status >= 500 ? 'login.error.server' : 'signup.error.invalidCode'
}
