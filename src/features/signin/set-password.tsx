import { useState } from 'react'
import { ErrorText } from '@/components/error-text'
import { authAPI } from '@/core/api/api-client'
import { useAuthStore } from '@/core/session/auth-store'
import { useT } from '@/i18n/i18n'
import { apiErrorMessage } from '@/i18n/phone-and-errors'
import { useBusy } from '@/lib/use-busy'
import { useTheme } from '@/ui/theme'
import { Button } from '@/ui/ui'
import { AuthScaffold } from './auth-scaffold'
import { NewPasswordFields, useNewPassword } from './new-password'
import { Link } from './pieces'

/** Offers a new account a password: codes by SMS do without one. */
export function SetPassword() {
  const { t } = useT()
  const { c } = useTheme()
  const entry = useNewPassword()
  const [error, setError] = useState('')
  const { busy, run } = useBusy()
  const { setUser, setNeedsPasswordPrompt } = useAuthStore.getState()

  const submit = () =>
    run(async () => {
      const problem = entry.problem()
      setError(problem ?? '')
      if (problem) return
      try {
        const { data } = await authAPI.changePassword({ new_password: entry.password })
        setUser(data)
        setNeedsPasswordPrompt(false)
      } catch (failure) {
        setError(apiErrorMessage(failure))
      }
    })

  return (
    <AuthScaffold cardTitle={t('setPw.title')} cardSub={t('setPw.sub')}>
      <NewPasswordFields entry={entry} onDone={submit} />
      {error !== '' && <ErrorText text={error} />}
      <Button title={t('setPw.set')} onPress={submit} disabled={!entry.isFilled} loading={busy} />
      <Link
        title={t('setPw.skip')}
        color={c.textDim}
        disabled={busy}
        onPress={() => setNeedsPasswordPrompt(false)}
      />
    </AuthScaffold>
  )
}
