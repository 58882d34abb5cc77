import { useRouter } from 'expo-router'
import { useState } from 'react'
import { authAPI, httpStatusOf } from '@/core/api/api-client'
import { useT } from '@/i18n/i18n'
import { apiErrorMessage, isNetworkError } from '@/i18n/phone-and-errors'
import { useBusy } from '@/lib/use-busy'
import { usePageBackPress } from '@/navigation/back-press'
import { inSeconds } from './countdown'
import { usePhoneEntry } from './phone-entry'
import { codeFailure, signInByCode } from './sign-in'
import { RESEND_WAIT_S } from './sms-code'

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
  const [error, setError] = useState('')
  const [offline, setOffline] = useState(false)
  const { busy, run } = useBusy()

  function awaitCode(seconds: number) {
    // The code went to this number, whatever was typed while the request ran.
    phone.type(phone.text)
    setStep('code')
    setResendAt(inSeconds(seconds))
  }

  const sendCode = () =>
    run(async () => {
      if (!phone.check()) return
      setError('')
      try {
        const { data } = await authAPI.requestOtp({ phone: phone.number })
        if (!('registered' in data)) awaitCode(data.cooldown ?? RESEND_WAIT_S)
      } catch (failure) {
        if (isNetworkError(failure)) setOffline(true)
        else if (httpStatusOf(failure) === 429) {
          awaitCode(RESEND_WAIT_S)
          setError(t('otp.err.alreadySent', { n: RESEND_WAIT_S }))
        } else setError(apiErrorMessage(failure))
      }
    })

  const verify = (entered: string) =>
    run(async () => {
      setError('')
      const request = { phone: phone.number, code: entered, ...(intent === 'reset' && { intent }) }
      try {
        const { data } = await authAPI.verifyOtp(request)
        if ('registered' in data) router.replace({ pathname: '/login', params: { notRegistered: '1' } })
        else signInByCode(data)
        return 'leaving'
      } catch (failure) {
        if (isNetworkError(failure)) setOffline(true)
        else {
          setError(t(httpStatusOf(failure) === 429 ? 'signup.error.cooldown' : codeFailure(failure)))
          setCode('')
        }
      }
    })

  function changePhone() {
    setStep('phone')
    setCode('')
    setError('')
    setResendAt(null)
  }

  // Opened at the code, the page leads back to where it was opened.
  usePageBackPress(step === 'code' && !cooldown, () => {
    if (!busy) changePhone()
  })

  return {
    step,
    phone,
    code,
    setCode,
    resendAt,
    error,
    busy,
    offline,
    sendCode,
    verify,
    changePhone,
    clearError: () => setError(''),
    closeOffline: () => setOffline(false),
  }
}
