import { useState } from 'react'
import type { TextInputProps } from 'react-native'
import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { useT } from '@/i18n/lookup'
import {
  normalizePhoneNumber,
  type PhoneProblem,
  phoneNumberProblem,
  validatePhoneNumber,
} from '@/i18n/phone-numbers'
import { AuthField } from '@/ui/auth-field'

const PROBLEMS: Record<PhoneProblem, TextKey> = {
  prefix: 'login.error.phonePrefix',
  length: 'login.error.phoneLength',
}

type PhoneEntry = ReturnType<typeof usePhoneEntry>

/** A phone number while it is typed. An unfinished one is a problem only once the user has left the field. */
export function usePhoneEntry(first = '') {
  const [text, setText] = useState(first)
  const [touched, setTouched] = useState(false)
  const problem = phoneNumberProblem(text, touched)
  return {
    text,
    isEmpty: text.trim() === '',
    number: normalizePhoneNumber(text),
    problem: problem && PROBLEMS[problem],
    type(typed: string) {
      setText(typed)
      setTouched(false)
    },
    leave: () => setTouched(true),
    /** Answers whether the number may be sent, and shows what is wrong if not. */
    check() {
      setTouched(true)
      return validatePhoneNumber(text)
    },
  }
}

interface PhoneFieldProps
  extends Pick<TextInputProps, 'onSubmitEditing' | 'returnKeyType' | 'submitBehavior'> {
  entry: PhoneEntry
  /** Whose number is meant, where that isn't plain. */
  label?: string
  onType?(): void
}

export function PhoneField({ entry, label, onType, ...input }: PhoneFieldProps) {
  const { t } = useT()
  return (
    <AuthField
      {...input}
      value={entry.text}
      onChangeText={text => {
        entry.type(text)
        onType?.()
      }}
      onBlur={entry.leave}
      invalid={entry.problem !== null}
      aria-label={label ?? t('editProfile.phoneSection')}
      placeholder={label ?? t('login.phone.placeholder')}
      keyboardType="phone-pad"
      autoComplete="tel"
      textContentType="telephoneNumber"
      autoCapitalize="none"
      // The label begins where other texts do.
      style={(entry.text !== '' || !label) && { textAlign: 'left', writingDirection: 'ltr' }}
    />
  )
}
