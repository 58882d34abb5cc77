import { useRef, useState } from 'react'
import type { TextInputInstance } from 'react-native'
import { tr, useT } from '@/i18n/i18n'
import { validatePassword } from '@/i18n/phone-and-errors'
import { AuthField } from '@/ui/auth-field'

export type NewPassword = ReturnType<typeof useNewPassword>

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
    /** What keeps the password from being sent. */
    problem: () =>
      validatePassword(password) ?? (confirmation === password ? null : tr('changePw.error.mismatch')),
    clear() {
      setPassword('')
      setConfirmation('')
    },
  }
}

export function NewPasswordFields({ entry, onDone }: { entry: NewPassword; onDone(): void }) {
  const { t } = useT()
  const second = useRef<TextInputInstance>(null)
  return (
    <>
      <AuthField
        revealable
        value={entry.password}
        onChangeText={entry.setPassword}
        placeholder={t('changePw.new')}
        autoComplete="new-password"
        textContentType="newPassword"
        autoCapitalize="none"
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => second.current?.focus()}
      />
      <AuthField
        ref={second}
        revealable
        value={entry.confirmation}
        onChangeText={entry.setConfirmation}
        placeholder={t('changePw.confirm')}
        autoComplete="new-password"
        textContentType="newPassword"
        autoCapitalize="none"
        returnKeyType="done"
        onSubmitEditing={() => {
          if (entry.isFilled) onDone()
        }}
      />
    </>
  )
}
