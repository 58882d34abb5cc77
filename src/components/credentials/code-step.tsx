import { RequestError } from '@/components/form/request-error'
import { TextLink } from '@/components/form/text-link'
import { useT } from '@/i18n/lookup'
import type { Request } from '@/lib/use-busy'
import { Button } from '@/ui/button'
import { CodeInput } from '@/ui/code-input'
import { useTheme } from '@/ui/theme'
import { useSecondsLeft } from './countdown'
import { CODE_LENGTH, useSmsCode } from './sms-code'

interface CodeStepProps {
  code: string
  onChange(code: string): void
  /** Gets each complete code, typed or received. */
  onVerify(code: string): void
  onResend(): void
  /** When another code may be asked for. */
  resendAt: number | null
  request: Request
  offlineDialog?: boolean
}

/** The entry of a code that was sent by SMS. */
export function CodeStep({
  code,
  onChange,
  onVerify,
  onResend,
  resendAt,
  request,
  offlineDialog,
}: CodeStepProps) {
  const { c } = useTheme()
  const { t } = useT()
  const wait = useSecondsLeft(resendAt)

  function enter(entered: string) {
    onChange(entered)
    if (entered.length === CODE_LENGTH) onVerify(entered)
  }
  useSmsCode(resendAt, enter)

  return (
    <>
      <CodeInput value={code} onChange={enter} length={CODE_LENGTH} aria-label={t('signup.code')} />
      <RequestError request={request} offlineDialog={offlineDialog} center />
      <Button
        title={t('signup.verify')}
        onPress={() => onVerify(code)}
        disabled={code.length < CODE_LENGTH}
        loading={request.busy}
      />
      <TextLink
        title={wait > 0 ? t('signup.resendIn', { n: wait }) : t('signup.resend')}
        onPress={onResend}
        disabled={wait > 0 || request.busy}
        color={wait > 0 ? c.textDim : c.accent}
      />
    </>
  )
}
