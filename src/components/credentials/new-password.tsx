import { type Ref, useRef, useState } from 'react'
import type { TextInputInstance } from 'react-native'
import { tr, useT } from '@/i18n/lookup'
import { validatePassword } from '@/i18n/password-rule'
import { FormError } from '@/lib/use-busy'
import { AuthField } from '@/ui/auth-field'

type NewPassword = ReturnType<typeof useNewPassword>

/** A new password that is typed twice. */
export function useNewPassword() {
  const [password, setPassword] = useState('')
  const [confirmation, setConfirmation] = useState('')
  return {
    password,
    setPassword,
    confirmation,
    setConfirmation,
    isFilled: password !== '' && confirmation !== '',
    /** Turns a password down that can't be sent. */
    check() {
      const problem =
        validatePassword(password) ?? (confirmation === password ? null : tr('changePw.error.mismatch'))
      if (problem) throw new FormError(problem)
    },
    clear() {
      setPassword('')
      setConfirmation('')
    },
  }
}

const PASSWORD = {
  revealable: true,
  autoComplete: 'new-password',
  textContentType: 'newPassword',
  autoCapitalize: 'none',
} as const

interface NewPasswordFieldsProps {
  entry: NewPassword
  onDone?(): void
  /** The first field, for whoever comes from the one before. */
  ref?: Ref<TextInputInstance>
}

export function NewPasswordFields({ entry, onDone, ref }: NewPasswordFieldsProps) {
  const { t } = useT()
  const second = useRef<TextInputInstance>(null)
  return (
    <>
      <AuthField
        ref={ref}
        {...PASSWORD}
        value={entry.password}
        onChangeText={entry.setPassword}
        placeholder={t('changePw.new')}
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => second.current?.focus()}
      />
      <AuthField
        ref={second}
        {...PASSWORD}
        value={entry.confirmation}
        onChangeText={entry.setConfirmation}
        placeholder={t('changePw.confirm')}
        returnKeyType="done"
        onSubmitEditing={entry.isFilled ? onDone : undefined}
      />
    </>
  )
}
