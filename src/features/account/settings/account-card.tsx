import { StyleSheet, View } from 'react-native'
import { useAuthUser } from '@/core/session/auth-store'
import { inDigits } from '@/i18n/digits'
import { useT } from '@/i18n/lookup'
import { formatPhoneNumber } from '@/i18n/phone-numbers'
import { displayName } from '@/model/records/people'
import { openRoute } from '@/navigation/open-route'
import { AppText, PhoneText } from '@/ui/app-text'
import { Avatar } from '@/ui/avatar'
import { Chip } from '@/ui/chip'
import { GlassCard } from '@/ui/glass-card'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'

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
