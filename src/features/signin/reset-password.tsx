import { useState } from 'react'
import { CodeStep } from '@/components/credentials/code-step'
import { useSecondsLeft } from '@/components/credentials/countdown'
import { NewPasswordFields, useNewPassword } from '@/components/credentials/new-password'
import { useResetCode } from '@/components/credentials/reset-code'
import { ErrorText } from '@/components/form/error-text'
import { RequestError } from '@/components/form/request-error'
import { authAPI } from '@/core/api/auth'
import { useAuthStore } from '@/core/session/auth-store'
import { useT } from '@/i18n/lookup'
import { formatPhoneNumber } from '@/i18n/phone-numbers'
import { formatCountdown } from '@/i18n/time-texts'
import { errorCodeOf } from '@/lib/http-failure'
import { useBusy } from '@/lib/use-busy'
import { usePageBackPress } from '@/navigation/back-press'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { useTheme } from '@/ui/theme'
import { AuthScaffold } from './auth-scaffold'
import { endReset, startReset } from './sign-in'

/** Asks for a new password while the server still takes one without the old; after that a new code starts over. */
export function ResetPassword() {
  const { t, lang } = useT()
  const { c } = useTheme()
  const resetToken = useAuthStore(auth => auth.pendingResetToken)
  const endsAt = useAuthStore(auth => auth.pendingResetExpiresAt)
  const phone = useAuthStore(auth => auth.user?.phone_number) ?? ''
  const secondsLeft = useSecondsLeft(endsAt)
  const [refused, setRefused] = useState(false)
  const entry = useNewPassword()
  const request = useBusy()
  const code = useResetCode(request, reset => {
    startReset(reset)
    setRefused(false)
    entry.clear()
  })
  const expired = refused || (endsAt !== null && secondsLeft === 0)

  const submit = () =>
    request.run(async () => {
      entry.check()
      const change = { new_password: entry.password, ...(resetToken && { reset_token: resetToken }) }
      const answer = await authAPI.changePassword(change).catch(failure => {
        if (errorCodeOf(failure) !== 'invalid_reset_token') throw failure
        setRefused(true)
      })
      if (!answer) return
      useAuthStore.getState().setUser(answer.data)
      return moveOn()
    })

  usePageBackPress(code.isOpen, code.leave)

  if (code.isOpen) {
    return (
      <AuthScaffold
        cardTitle={t('signup.codeTitle')}
        cardSub={t('signup.codeSent', { phone: formatPhoneNumber(phone) })}
      >
        <CodeStep {...code.step} />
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
      <RequestError request={request} />
      {expired ? (
        <Button
          title={t('changePw.resetRestart')}
          variant="secondary"
          onPress={code.ask}
          loading={request.busy}
        />
      ) : (
        <Button title={t('setPw.set')} onPress={submit} disabled={!entry.isFilled} loading={request.busy} />
      )}
      <Button
        title={t('reset.cancel')}
        variant="ghost"
        onPress={() => request.run(moveOn)}
        disabled={request.busy}
      />
    </AuthScaffold>
  )
}

/** Which page comes next may take a while: the server has to tell the houses first. */
async function moveOn() {
  endReset()
  return 'leaving' as const
}
