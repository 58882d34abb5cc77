import { useState } from 'react'
import { RequestError } from '@/components/form/request-error'
import { authAPI } from '@/core/api/auth'
import { useAuthStore } from '@/core/session/auth-store'
import { useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import { AuthField } from '@/ui/auth-field'
import { Button } from '@/ui/button'
import { Checkbox } from '@/ui/checkbox'
import { space } from '@/ui/theme'
import { AuthScaffold } from './auth-scaffold'
import { ConsentSentence } from './privacy-notes'

/** Asks a new account for a name and for consent, once. */
export function CompleteProfile() {
  const { t } = useT()
  const [name, setName] = useState('')
  const [agreed, setAgreed] = useState(false)
  const request = useBusy()
  const isComplete = name.trim() !== '' && agreed

  const submit = () =>
    request.run(async () => {
      const { data } = await authAPI.patchMe({ first_name: name.trim(), last_name: '' })
      const { setUser, setNeedsProfile } = useAuthStore.getState()
      setUser(data)
      setNeedsProfile(false)
      return 'leaving'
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
      <RequestError request={request} />
      <Checkbox
        checked={agreed}
        onChange={checked => {
          setAgreed(checked)
          request.forgetFailure()
        }}
        style={{ paddingVertical: space.xs }}
      >
        <ConsentSentence page="privacy" />
      </Checkbox>
      <Button title={t('common.continue')} onPress={submit} disabled={!isComplete} loading={request.busy} />
    </AuthScaffold>
  )
}
