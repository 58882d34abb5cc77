import { useLocalSearchParams, useRouter } from 'expo-router'
import { useState } from 'react'
import { CodeStep } from '@/components/credentials/code-step'
import { PhoneField } from '@/components/credentials/phone-entry'
import { ErrorText } from '@/components/form/error-text'
import { RequestError } from '@/components/form/request-error'
import { TextLink } from '@/components/form/text-link'
import { currentSession } from '@/core/session/auth-store'
import { consumeAccountDeleted, consumeSessionExpired } from '@/core/session/session'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { useT } from '@/i18n/lookup'
import { formatPhoneNumber } from '@/i18n/phone-numbers'
import { AppText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { useTheme } from '@/ui/theme'
import { AuthScaffold } from './auth-scaffold'
import { OrDivider } from './or-divider'
import { type OtpParams, useOtpFlow } from './otp-flow'
import { ConsentSentence, PrivacyNote } from './privacy-notes'
import { Step } from './step'

/** The first page of everybody who is signed out: a code by SMS signs in, and signs new numbers up. */
export function Otp() {
  const { t } = useT()
  const { c } = useTheme()
  const router = useRouter()
  const flow = useOtpFlow(useLocalSearchParams<OtpParams>())
  const { step, phone, request } = flow
  const [notice] = useState(takeNotice)
  return (
    <AuthScaffold
      cardTitle={t(step === 'phone' ? 'otp.cardTitle' : 'signup.codeTitle')}
      cardSub={
        step === 'phone' ? t('otp.cardSub') : t('signup.codeSent', { phone: formatPhoneNumber(phone.text) })
      }
    >
      {step === 'phone' ? (
        <Step key="phone" duration={260}>
          {notice && (
            <AppText variant="caption" color={notice === 'auth.sessionExpired' ? c.warmInk : c.textDim}>
              {t(notice)}
            </AppText>
          )}
          <PhoneField
            entry={phone}
            onType={request.forgetFailure}
            returnKeyType="done"
            onSubmitEditing={flow.sendCode}
          />
          {request.failure === null && phone.problem && <ErrorText text={t(phone.problem)} />}
          <RequestError request={request} offlineDialog />
          <Button
            title={t('common.continue')}
            onPress={flow.sendCode}
            disabled={phone.isEmpty}
            loading={request.busy}
          />
          <OrDivider />
          <TextLink title={t('login.passwordLink')} onPress={() => router.navigate('/login')} />
          <ConsentSentence page="otp" />
          <PrivacyNote text={t('otp.privacyNote')} />
        </Step>
      ) : (
        <Step key="code" duration={280} delay={90}>
          <CodeStep
            code={flow.code}
            onChange={flow.setCode}
            onVerify={flow.verify}
            onResend={flow.sendCode}
            resendAt={flow.resendAt}
            request={request}
            offlineDialog
          />
          <TextLink title={t('signup.changePhone')} onPress={flow.changePhone} disabled={request.busy} />
          <PrivacyNote text={t('otp.privacyNote')} />
        </Step>
      )}
    </AuthScaffold>
  )
}

let lastNotice: { session: number; text: TextKey } | undefined

/** Why the last account is gone. Holds until somebody signs in: the way here may open this page twice. */
function takeNotice(): TextKey | undefined {
  const session = currentSession()
  const deleted = consumeAccountDeleted()
  const expired = consumeSessionExpired()
  if (deleted || expired)
    lastNotice = { session, text: deleted ? 'deleteAccount.done' : 'auth.sessionExpired' }
  return lastNotice?.session === session ? lastNotice.text : undefined
}
