import { useLocalSearchParams, useNavigation, useRouter } from 'expo-router'
import { useRef, useState } from 'react'
import type { TextInputInstance } from 'react-native'
import { PhoneField, usePhoneEntry } from '@/components/credentials/phone-entry'
import { RESEND_WAIT_S } from '@/components/credentials/sms-code'
import { ErrorText } from '@/components/form/error-text'
import { RequestError } from '@/components/form/request-error'
import { InlineLink, TextLink } from '@/components/form/text-link'
import { authAPI } from '@/core/api/auth'
import { currentSession } from '@/core/session/auth-store'
import { useT } from '@/i18n/lookup'
import { errorCodeOf, httpStatusOf } from '@/lib/http-failure'
import { useBusy } from '@/lib/use-busy'
import { AppText } from '@/ui/app-text'
import { AuthField } from '@/ui/auth-field'
import { Button } from '@/ui/button'
import { useTheme } from '@/ui/theme'
import { AuthScaffold } from './auth-scaffold'
import { OrDivider } from './or-divider'
import type { OtpParams } from './otp-flow'
import { PrivacyNote } from './privacy-notes'
import { passwordFailure, signIn } from './sign-in'

/** What is wrong with a number that is well formed, or missing. */
type PhoneRefusal = 'notRegistered' | 'required'

/** Signs in by phone number and password. */
export function Login() {
  const { t } = useT()
  const { c } = useTheme()
  const router = useRouter()
  const navigation = useNavigation()
  const { notRegistered } = useLocalSearchParams<{ notRegistered?: string }>()
  const phone = usePhoneEntry()
  const [password, setPassword] = useState('')
  const [refusal, setRefusal] = useState<PhoneRefusal | null>(notRegistered === '1' ? 'notRegistered' : null)
  const signingIn = useBusy()
  const asking = useBusy()
  const passwordField = useRef<TextInputInstance>(null)
  const isFilled = !phone.isEmpty && password !== ''

  function forgetFailure() {
    setRefusal(null)
    signingIn.forgetFailure()
    asking.forgetFailure()
  }

  const submit = () =>
    signingIn.run(async () => {
      if (!phone.check()) return
      forgetFailure()
      const session = currentSession()
      const answer = await authAPI.login({ username: phone.number, password }).catch(failure => {
        if (errorCodeOf(failure) !== 'not_registered') throw failure
        setRefusal('notRegistered')
      })
      if (!answer) return
      signIn(answer.data, session)
      return 'leaving'
    })

  const openCodePage = (params: OtpParams) => router.navigate({ pathname: '/otp', params })

  function openReset(cooldown = RESEND_WAIT_S) {
    // Whoever has left meanwhile stays where they are.
    if (!navigation.isFocused()) return
    openCodePage({ intent: 'reset', phone: phone.number, cooldown: String(cooldown) })
  }

  const forgotPassword = () =>
    asking.run(async () => {
      if (phone.isEmpty) setRefusal('required')
      if (phone.isEmpty || !phone.check()) return
      forgetFailure()
      const answer = await authAPI.requestOtp({ phone: phone.number, intent: 'reset' }).catch(failure => {
        // A code is on its way already.
        if (httpStatusOf(failure) !== 429) throw failure
      })
      if (answer && 'registered' in answer.data) setRefusal('notRegistered')
      else openReset(answer?.data.cooldown)
    })

  return (
    <AuthScaffold cardTitle={t('login.cardTitle')} cardSub={t('login.cardSub')}>
      <PhoneField
        entry={phone}
        onType={forgetFailure}
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => passwordField.current?.focus()}
      />
      {phone.problem ? (
        <ErrorText text={t(phone.problem)} />
      ) : refusal === 'notRegistered' ? (
        <AppText variant="caption" color={c.danger} role="alert">
          {t('login.notRegistered')}{' '}
          <InlineLink
            title={t('login.notRegistered.link')}
            onPress={() => openCodePage({ phone: phone.number })}
          />
        </AppText>
      ) : (
        refusal === 'required' && <ErrorText text={t('login.error.phoneRequired')} />
      )}
      <AuthField
        ref={passwordField}
        revealable
        value={password}
        onChangeText={setPassword}
        placeholder={t('login.password.placeholder')}
        autoComplete="current-password"
        textContentType="password"
        autoCapitalize="none"
        returnKeyType="done"
        onSubmitEditing={isFilled ? submit : undefined}
      />
      <TextLink atEnd title={t('login.forgotLink')} onPress={forgotPassword} busy={asking.busy} />
      <RequestError
        request={signingIn}
        fallback={t(passwordFailure(signingIn.failure))}
        offlineDialog
        center
      />
      <RequestError request={asking} offlineDialog center />
      <Button title={t('login.submit')} onPress={submit} disabled={!isFilled} loading={signingIn.busy} />
      <OrDivider />
      <TextLink title={t('login.otpLink')} onPress={() => router.navigate('/otp')} />
      <PrivacyNote text={t('login.privacyNote')} />
    </AuthScaffold>
  )
}
