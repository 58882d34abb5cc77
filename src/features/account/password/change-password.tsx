import { type ReactNode, useRef, useState } from 'react'
import type { TextInputInstance } from 'react-native'
import { CodeStep } from '@/components/credentials/code-step'
import { inSeconds, useSecondsLeft } from '@/components/credentials/countdown'
import { NewPasswordFields, useNewPassword } from '@/components/credentials/new-password'
import { useResetCode } from '@/components/credentials/reset-code'
import { ErrorText } from '@/components/form/error-text'
import { RequestError } from '@/components/form/request-error'
import { TextLink } from '@/components/form/text-link'
import { useSaving } from '@/components/form/use-saving'
import { SectionNote } from '@/components/rows/section'
import { useAuthUser } from '@/core/session/auth-store'
import { useT } from '@/i18n/lookup'
import { formatPhoneNumber } from '@/i18n/phone-numbers'
import { formatCountdown } from '@/i18n/time-texts'
import { FormError } from '@/lib/use-busy'
import { useGoBack } from '@/navigation/go-back'
import { useLeave } from '@/navigation/leave'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { DetailHeader } from '@/ui/detail-header'
import { Screen } from '@/ui/screen'
import { space, useTheme } from '@/ui/theme'
import { changePassword } from './change'
import { CurrentPassword } from './current-password'

/** Stands in for the current password until it expires. */
interface Reset {
  token: string
  endsAt: number
}

/** Changes the password, by the old one or by a code to the account's phone, or sets the first one. */
export function ChangePassword() {
  const { c } = useTheme()
  const { t, lang } = useT()
  const goBack = useGoBack()
  const leave = useLeave()
  const user = useAuthUser()
  // As it was when the page was opened: a page that has just set the first one is still leaving.
  const [hasPassword, setHasPassword] = useState(user?.has_password !== false)
  const [current, setCurrent] = useState('')
  const [reset, setReset] = useState<Reset | null>(null)
  const secondsLeft = useSecondsLeft(reset?.endsAt ?? null)
  const entry = useNewPassword()
  const newPassword = useRef<TextInputInstance>(null)
  const request = useSaving()
  const code = useResetCode(request, ({ reset_token, reset_expires_in }) =>
    setReset({ token: reset_token, endsAt: inSeconds(reset_expires_in) }),
  )
  const title = t(hasPassword ? 'changePw.change' : 'changePw.set')

  const submit = () =>
    request.run(async () => {
      entry.check()
      const proof = reset
        ? { reset_token: reset.token }
        : hasPassword
          ? { current_password: current }
          : undefined
      await changePassword(entry.password, proof).catch(failure => {
        if (failure instanceof FormError) {
          setReset(null)
          setHasPassword(true)
        }
        throw failure
      })
      leave()
      return 'leaving'
    })

  const startOver = () =>
    request.run(async () => {
      setReset(null)
      throw new FormError(t('changePw.error.resetExpired'))
    })

  function leaveReset() {
    if (request.busy) return
    setReset(null)
    request.forgetFailure()
  }

  if (code.isOpen) {
    const phone = formatPhoneNumber(user?.phone_number ?? '')
    return (
      <Step title={t('signup.codeTitle')} sub={t('signup.codeSent', { phone })} onBack={code.leave}>
        <CodeStep {...code.step} />
      </Step>
    )
  }

  if (reset) {
    return (
      <Step title={t('changePw.resetTitle')} sub={t('changePw.resetSub')} onBack={leaveReset}>
        {secondsLeft === 0 ? (
          <>
            <ErrorText text={t('changePw.error.resetExpired')} />
            <Button title={t('changePw.resetRestart')} variant="secondary" onPress={startOver} />
          </>
        ) : (
          <>
            <AppText weight="semi" color={c.danger} center role="timer">
              {formatCountdown(secondsLeft, lang)}
            </AppText>
            <NewPasswordFields entry={entry} onDone={submit} />
            <RequestError request={request} />
            <Button title={title} onPress={submit} disabled={!entry.isFilled} loading={request.busy} />
          </>
        )}
      </Step>
    )
  }

  const isFilled = entry.isFilled && (!hasPassword || current !== '')
  return (
    <Step title={title} sub={t(hasPassword ? 'changePw.sub' : 'changePw.subSet')} onBack={goBack}>
      {hasPassword && (
        <CurrentPassword
          value={current}
          onChangeText={setCurrent}
          returnKeyType="next"
          submitBehavior="submit"
          onSubmitEditing={() => newPassword.current?.focus()}
        />
      )}
      <NewPasswordFields ref={newPassword} entry={entry} onDone={isFilled ? submit : undefined} />
      {hasPassword && (
        <TextLink atEnd title={t('changePw.forgot')} onPress={code.ask} disabled={request.busy} />
      )}
      <RequestError request={request} />
      <Button title={title} onPress={submit} disabled={!isFilled} loading={request.busy} />
    </Step>
  )
}

interface StepProps {
  title: string
  sub: string
  onBack(): void
  children: ReactNode
}

function Step({ title, sub, onBack, children }: StepProps) {
  return (
    <Screen contentStyle={{ gap: space.md }}>
      <DetailHeader title={title} onBack={onBack} />
      <SectionNote variant="label">{sub}</SectionNote>
      {children}
    </Screen>
  )
}
