import { useT } from '@/i18n/lookup'
import { AuthField } from '@/ui/auth-field'

type CurrentPasswordProps = Pick<
  Parameters<typeof AuthField>[0],
  'value' | 'onChangeText' | 'returnKeyType' | 'submitBehavior' | 'onSubmitEditing'
>

/** Shows that the phone is in the hands of whoever has the account. */
export function CurrentPassword(field: CurrentPasswordProps) {
  const { t } = useT()
  return (
    <AuthField
      {...field}
      revealable
      placeholder={t('changePw.current')}
      autoComplete="current-password"
      textContentType="password"
      autoCapitalize="none"
    />
  )
}
