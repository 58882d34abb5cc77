import { useState } from 'react'
import { ErrorText } from '@/components/error-text'
import { authAPI, errorCodeOf, httpStatusOf } from '@/core/api/api-client'
import { useAuthStore } from '@/core/session/auth-store'
import { formatCountdown, useT } from '@/i18n/i18n'
import { apiErrorMessage, formatPhoneNumber } from '@/i18n/phone-and-errors'
import { useBusy } from '@/lib/use-busy'
import { usePageBackPress } from '@/navigation/back-press'
import { useTheme } from '@/ui/theme'
import { AppText, Button } from '@/ui/ui'
import { AuthScaffold } from './auth-scaffold'
import { CodeStep } from './code-step'
import { inSeconds, useSecondsLeft } from './countdown'
import { NewPasswordFields, useNewPassword } from './new-password'
import { codeFailure, endReset, startReset } from './sign-in'
import { RESEND_WAIT_S } from './sms-code'

/** Asks for a new password while the server still takes one without the old; after that a new code starts over. */
export function ResetPassword() {
  const { t, lang } = useT()
  const { c } = useTheme()
  const resetToken = useAuthStore(auth => auth.pendingResetToken)
  const endsAt = useAuthStore(auth => auth.pendingResetExpiresAt)
  const phone = useAuthStore(auth => auth.user?.phone_number) ?? ''
  const secondsLeft = useSecondsLeft(endsAt)
  const [refused, setRefused] = useState(false)
  const [step, setStep] = useState<'reset' | 'code'>('reset')
  const [code, setCode] = useState('')
  const [resendAt, setResendAt] = useState<number | null>(null)
  const [error, setError] = useState('')
  const entry = useNewPassword()
  const { busy, run } = useBusy()
  const expired = refused || (endsAt !== null && secondsLeft === 0)

  const submit = () =>
    run(async () => {
      const problem = entry.problem()
      setError(problem ?? '')
      if (problem) return
      try {
        const { data } = await authAPI.changePassword({
          new_password: entry.password,
          ...(resetToken && { reset_token: resetToken }),
        })
        useAuthStore.getState().setUser(data)
        endReset()
      } catch (failure) {
        if (errorCodeOf(failure) === 'invalid_reset_token') setRefused(true)
        else setError(apiErrorMessage(failure))
      }
    })

  function awaitCode(seconds = RESEND_WAIT_S) {
    setResendAt(inSeconds(seconds))
    setStep('code')
  }

  const requestCode = () =>
    run(async () => {
      setError('')
      try {
        const { data } = await authAPI.requestPasswordResetCode()
        awaitCode(data.cooldown)
      } catch (failure) {
        // The last code still serves somebody who has left its page.
        if (httpStatusOf(failure) === 429) {
          awaitCode()
          setError(t('otp.err.alreadySent', { n: RESEND_WAIT_S }))
        } else setError(apiErrorMessage(failure))
      }
    })

  const verify = (entered: string) =>
    run(async () => {
      setError('')
      try {
        const { data } = await authAPI.verifyPasswordResetCode({ code: entered })
        startReset(data)
        setRefused(false)
        entry.clear()
        setCode('')
        setStep('reset')
      } catch (failure) {
        setError(t(codeFailure(failure)))
        setCode('')
      }
    })

  usePageBackPress(step === 'code', () => {
    if (busy) return
    setStep('reset')
    setCode('')
    setError('')
  })

  if (step === 'code') {
    return (
      <AuthScaffold
        cardTitle={t('signup.codeTitle')}
        cardSub={t('signup.codeSent', { phone: formatPhoneNumber(phone) })}
      >
        <CodeStep
          code={code}
          onChange={setCode}
          onVerify={verify}
          onResend={requestCode}
          resendAt={resendAt}
          error={error}
          busy={busy}
        />
      </AuthScaffold>
    )
  }

  return (
    <AuthScaffold cardTitle={t('changePw.resetTitle')} cardSub={t('changePw.resetSub')}>
      {expired ? (
        <ErrorText text={t('changePw.error.resetExpired')} />
      ) : (
        endsAt !== null && (
          <AppText weight="semi" color={c.danger} center role="timer">
            {formatCountdown(secondsLeft, lang)}
          </AppText>
        )
      )}
      <NewPasswordFields entry={entry} onDone={expired ? undefined : submit} />
      {error !== '' && <ErrorText text={error} />}
      {expired ? (
        <Button title={t('changePw.resetRestart')} variant="secondary" onPress={requestCode} loading={busy} />
      ) : (
        <Button title={t('setPw.set')} onPress={submit} disabled={!entry.isFilled} loading={busy} />
      )}
      <Button title={t('reset.cancel')} variant="ghost" onPress={endReset} disabled={busy} />
    </AuthScaffold>
  )
}
