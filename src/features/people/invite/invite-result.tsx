import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useAuthUser } from '@/core/session/auth-store'
import { MANUAL_DOWNLOAD_URL } from '@/core/update-policy/store-link'
import { inDigits } from '@/i18n/digits'
import { useT } from '@/i18n/lookup'
import { formatPhoneNumber } from '@/i18n/phone-numbers'
import { useBusy } from '@/lib/use-busy'
import { useGoBack } from '@/navigation/go-back'
import { systemPages } from '@/platform'
import { type InviteResult, invitedContact } from '@/store/device/people/people'
import { useStore } from '@/store/device-store'
import { usePeopleMeta } from '@/store/people-notes/people-meta'
import { AppText, PhoneText } from '@/ui/app-text'
import { Button } from '@/ui/button'
import { Icon } from '@/ui/icon'
import { Screen } from '@/ui/screen'
import { radius, space, useTheme } from '@/ui/theme'
import { ownNameOf } from '../names'

/** What an invitation came to, and how the person hears of it. */
export function InviteResultPage({ result }: { result: InviteResult }) {
  const { handle, registered, invitationId, smsSent } = result
  const { c } = useTheme()
  const { t, lang } = useT()
  const goBack = useGoBack()
  const sendInviteSms = useStore(state => state.sendInviteSms)
  const [resent, setResent] = useState(false)
  const { busy, run } = useBusy()
  const meta = usePeopleMeta(state => state.meta)
  const me = useAuthUser()
  const holder = useStore(({ users }) => users.find(({ handle }) => invitedContact(result)(handle)))
  // Whoever mistypes a number has let in somebody else. The name that was meant would hide it.
  const name = registered && holder ? ownNameOf(holder, meta, me) : result.name

  const sent = smsSent || resent ? 'body' : smsSent === false ? 'smsFailed' : 'ready'
  const share = () =>
    systemPages.share(t('invite.share.message', { url: MANUAL_DOWNLOAD_URL })).catch(() => {
      // The person has closed the list of apps.
    })
  const resend = (invitation: number) =>
    run(async () => {
      setResent(await sendInviteSms(invitation))
    })

  return (
    <Screen contentStyle={styles.page}>
      <View style={[styles.mark, { backgroundColor: c.accentSoft }]}>
        <Icon name="checkmark" size={40} color={c.accent} />
      </View>
      <AppText variant="title" weight="bold" center>
        {t(registered ? 'invite.granted.title' : 'invite.sent.title')}
      </AppText>
      <PhoneText weight="bold" center>
        {inDigits(formatPhoneNumber(handle), lang)}
      </PhoneText>
      <AppText color={c.textDim} center style={styles.text}>
        {t(registered ? 'invite.granted.body' : `invite.sent.${sent}`, { name })}
      </AppText>
      {!registered && <Button title={t('invite.share', { name })} fullWidth onPress={share} />}
      {!registered && invitationId !== undefined && (
        <Button
          title={resent ? t('invite.notReg.sent', { name }) : t('invite.resend')}
          variant="secondary"
          fullWidth
          loading={busy}
          disabled={resent}
          onPress={() => resend(invitationId)}
        />
      )}
      <Button
        title={t('common.done')}
        variant={registered ? 'primary' : 'ghost'}
        fullWidth
        onPress={goBack}
      />
    </Screen>
  )
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.md },
  mark: { width: 80, height: 80, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
  text: { maxWidth: 320, marginBottom: space.md },
})
