import { useRouter } from 'expo-router'
import { useState } from 'react'
import { inSeconds } from '@/components/credentials/countdown'
import { usePhoneEntry } from '@/components/credentials/phone-entry'
import { codeFailure, RESEND_WAIT_S } from '@/components/credentials/sms-code'
import { authAPI } from '@/core/api/auth'
import { currentSession } from '@/core/session/auth-store'
import { useT } from '@/i18n/lookup'
import { httpStatusOf, isOutOfReach } from '@/lib/http-failure'
import { FormError, useBusy } from '@/lib/use-busy'
import { usePageBackPress } from '@/navigation/back-press'
import { signIn } from './sign-in'

export type OtpParams = {
  /** "reset" signs in to choose a new password. */
  intent?: string
  phone?: string
  /** Seconds until another code may be asked for; there once a code has been sent. */
  cooldown?: string
}

/** From a phone number to a sign-in by the code that is sent to it. */
export function useOtpFlow({ intent, phone: givenPhone, cooldown }: OtpParams) {
  const { t } = useT()
  const router = useRouter()
  const phone = usePhoneEntry(givenPhone)
  const [step, setStep] = useState<'phone' | 'code'>(cooldown ? 'code' : 'phone')
  const [code, setCode] = useState('')
  const [resendAt, setResendAt] = useState(() => (cooldown ? inSeconds(Number(cooldown) || 0) : null))
  const request = useBusy()

  function awaitCode(seconds: number) {
    // The code went to this number, whatever was typed while the request ran.
    phone.type(phone.text)
    setStep('code')
    setResendAt(inSeconds(seconds))
  }

  const sendCode = () =>
    request.run(async () => {
      if (!phone.check()) return
      const { data } = await authAPI.requestOtp({ phone: phone.number }).catch(failure => {
        if (httpStatusOf(failure) !== 429) throw failure
        awaitCode(RESEND_WAIT_S)
        throw new FormError(t('otp.err.alreadySent', { n: RESEND_WAIT_S }))
      })
      if (!('registered' in data)) awaitCode(data.cooldown ?? RESEND_WAIT_S)
    })

  const verify = (entered: string) =>
    request.run(async () => {
      const session = currentSession()
      const sent = { phone: phone.number, code: entered, ...(intent === 'reset' && { intent }) }
      const { data } = await authAPI.verifyOtp(sent).catch(failure => {
        // The code still serves once the network is back.
        if (isOutOfReach(failure)) throw failure
        setCode('')
        throw new FormError(t(httpStatusOf(failure) === 429 ? 'signup.error.cooldown' : codeFailure(failure)))
      })
      if ('registered' in data) router.replace({ pathname: '/login', params: { notRegistered: '1' } })
      else signIn(data, session)
      return 'leaving'
    })

  function changePhone() {
    setStep('phone')
    setCode('')
    setResendAt(null)
    request.forgetFailure()
  }

  // Opened at the code, the page leads back to where it was opened.
  usePageBackPress(step === 'code' && !cooldown, () => {
    if (!request.busy) changePhone()
  })

  return {
    step,
    phone,
    code,
    setCode,
    resendAt,
    request,
    sendCode,
    verify,
    changePhone,
  }
}
