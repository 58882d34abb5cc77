import { StyleSheet, View } from 'react-native'
import { useAuthUser } from '@/core/session/auth-store'
import { inDigits, useT } from '@/i18n/i18n'
import { formatPhoneNumber } from '@/i18n/phone-and-errors'
import { displayName } from '@/model/records/people'
import { openRoute } from '@/navigation/open-route'
import { Chip, GlassCard } from '@/ui/glass'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'
import { AppText, Avatar, PhoneText } from '@/ui/ui'

const EDIT = '/(app)/edit-profile'

/** Who is signed in. */
export function AccountCard() {
  const { c } = useTheme()
  const { t, lang } = useT()
  const user = useAuthUser()
  const name = user ? displayName(user) : ''
  return (
    <MirroredRow as={GlassCard} style={styles.card}>
      <Avatar name={user?.first_name?.trim() || name || '؟'} size={44} color={c.accent} />
      <View style={styles.texts}>
        <AppText weight="bold" numberOfLines={1}>
          {name}
        </AppText>
        <PhoneText variant="caption" color={c.textDim}>
          {inDigits(formatPhoneNumber(user?.phone_number ?? ''), lang)}
        </PhoneText>
      </View>
      <Chip label={t('editProfile.chip')} size="sm" isAction onPress={() => openRoute(EDIT)} />
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: space.md, padding: space.lg },
  texts: { flex: 1, minWidth: 0 },
})
