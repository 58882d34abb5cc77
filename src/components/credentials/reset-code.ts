import { useState } from 'react'
import { authAPI, type PasswordReset } from '@/core/api/auth'
import { useT } from '@/i18n/lookup'
import { httpStatusOf } from '@/lib/http-failure'
import { FormError, type Request } from '@/lib/use-busy'
import { inSeconds } from './countdown'
import { codeFailure, RESEND_WAIT_S } from './sms-code'

/** Gets the signed-in person a new password without the old one: a code by SMS buys a token for it. */
export function useResetCode(request: Request, onReset: (reset: PasswordReset) => void) {
  const { t } = useT()
  const [isOpen, setOpen] = useState(false)
  const [code, setCode] = useState('')
  const [resendAt, setResendAt] = useState<number | null>(null)

  function awaitCode(seconds = RESEND_WAIT_S) {
    setResendAt(inSeconds(seconds))
    setOpen(true)
  }

  const ask = () =>
    request.run(async () => {
      const { data } = await authAPI.requestPasswordResetCode().catch(failure => {
        if (httpStatusOf(failure) !== 429) throw failure
        // The last code still serves somebody who has left its step.
        awaitCode()
        throw new FormError(t('otp.err.alreadySent', { n: RESEND_WAIT_S }))
      })
      awaitCode(data.cooldown)
    })

  const verify = (entered: string) =>
    request.run(async () => {
      const { data } = await authAPI.verifyPasswordResetCode({ code: entered }).catch(failure => {
        setCode('')
        throw new FormError(t(codeFailure(failure)))
      })
      setCode('')
      setOpen(false)
      onReset(data)
    })

  /** Back to where the code was asked for. */
  function leave() {
    if (request.busy) return
    setOpen(false)
    setCode('')
    request.forgetFailure()
  }

  return {
    isOpen,
    ask,
    leave,
    /** For `CodeStep`. */
    step: { code, onChange: setCode, onVerify: verify, onResend: ask, resendAt, request },
  }
}
