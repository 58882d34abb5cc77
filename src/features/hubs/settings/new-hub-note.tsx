import { StyleSheet } from 'react-native'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { GlassCard } from '@/ui/glass-card'
import { Icon } from '@/ui/icon'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'

/** Welcomes a hub that came online by itself. */
export function NewHubNote() {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <MirroredRow as={GlassCard} style={styles.card}>
      <Icon name="checkmark-circle-outline" size={24} color={c.ok} />
      <AppText variant="label" style={styles.text}>
        {t('editDevice.newInfo')}
      </AppText>
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: space.md, padding: space.lg },
  text: { flex: 1 },
})
