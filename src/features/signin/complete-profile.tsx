import { useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import { ErrorText } from '@/components/error-text'
import { authAPI } from '@/core/api/api-client'
import { useAuthStore } from '@/core/session/auth-store'
import { useRowDir, useT } from '@/i18n/i18n'
import { apiErrorMessage } from '@/i18n/phone-and-errors'
import { useBusy } from '@/lib/use-busy'
import { AuthField } from '@/ui/auth-field'
import { Icon } from '@/ui/icon'
import { space, useTheme } from '@/ui/theme'
import { Button } from '@/ui/ui'
import { AuthScaffold } from './auth-scaffold'
import { ConsentSentence } from './pieces'

/** Asks a new account for a name and for consent, once. */
export function CompleteProfile() {
  const { t } = useT()
  const { c } = useTheme()
  const rowDir = useRowDir()
  const [name, setName] = useState('')
  const [agreed, setAgreed] = useState(false)
  const [error, setError] = useState('')
  const { busy, run } = useBusy()
  const isComplete = name.trim() !== '' && agreed

  const submit = () =>
    run(async () => {
      setError('')
      try {
        const { data } = await authAPI.patchMe({ first_name: name.trim(), last_name: '' })
        const { setUser, setNeedsProfile } = useAuthStore.getState()
        setUser(data)
        setNeedsProfile(false)
      } catch (failure) {
        setError(apiErrorMessage(failure))
      }
    })

  return (
    <AuthScaffold cardTitle={t('signup.profileTitle')} cardSub={t('signup.profileSub')}>
      <AuthField
        value={name}
        onChangeText={setName}
        placeholder={t('reg.username')}
        autoComplete="name"
        textContentType="name"
        autoCapitalize="words"
        returnKeyType="done"
        onSubmitEditing={isComplete ? submit : undefined}
      />
      {error !== '' && <ErrorText text={error} />}
      <Pressable
        role="checkbox"
        aria-checked={agreed}
        onPress={() => {
          setAgreed(!agreed)
          setError('')
        }}
        style={[styles.consent, { flexDirection: rowDir }]}
      >
        <Icon name={agreed ? 'checkbox' : 'square-outline'} size={22} color={agreed ? c.accent : c.textDim} />
        <ConsentSentence page="privacy" />
      </Pressable>
      <Button title={t('common.continue')} onPress={submit} disabled={!isComplete} loading={busy} />
    </AuthScaffold>
  )
}

const styles = StyleSheet.create({
  consent: { alignItems: 'center', gap: space.sm, paddingVertical: space.xs },
})
