import { setFirstPassword } from '@/components/credentials/first-password'
import { NewPasswordFields, useNewPassword } from '@/components/credentials/new-password'
import { RequestError } from '@/components/form/request-error'
import { TextLink } from '@/components/form/text-link'
import { useAuthStore } from '@/core/session/auth-store'
import { useT } from '@/i18n/lookup'
import { useBusy } from '@/lib/use-busy'
import { Button } from '@/ui/button'
import { useIsCramped } from '@/ui/screen-scale'
import { useTheme } from '@/ui/theme'
import { AuthScaffold } from './auth-scaffold'

/** Offers a new account a password: codes by SMS do without one. */
export function SetPassword() {
  const { t } = useT()
  const { c } = useTheme()
  const entry = useNewPassword()
  const request = useBusy()

  const submit = () =>
    request.run(async () => {
      entry.check()
      useAuthStore.getState().setUser(await setFirstPassword(entry.password))
      return moveOn()
    })

  return (
    <AuthScaffold cardTitle={t('setPw.title')} cardSub={t('setPw.sub')} hideIllustration={useIsCramped()}>
      <NewPasswordFields entry={entry} onDone={submit} />
      <RequestError request={request} />
      <Button title={t('setPw.set')} onPress={submit} disabled={!entry.isFilled} loading={request.busy} />
      <TextLink
        title={t('setPw.skip')}
        color={c.textDim}
        disabled={request.busy}
        onPress={() => request.run(moveOn)}
      />
    </AuthScaffold>
  )
}

/** Which page comes next may take a while: the server has to tell the houses first. */
async function moveOn() {
  useAuthStore.getState().setNeedsPasswordPrompt(false)
  return 'leaving' as const
}
