import { StyleSheet } from 'react-native'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'

/** A fact that can't be changed, such as a serial number. */
export function AboutRow({ label, value }: { label: string; value: string }) {
  const { c } = useTheme()
  const textAlign = useT().isRTL ? 'left' : 'right'
  return (
    <MirroredRow style={styles.row}>
      <AppText variant="caption" color={c.textDim} style={styles.label}>
        {label}
      </AppText>
      <AppText variant="caption" weight="semi" style={[styles.value, { textAlign }]}>
        {value}
      </AppText>
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  row: { alignItems: 'center', justifyContent: 'space-between', gap: space.md },
  label: { flexShrink: 1 },
  value: { flexShrink: 1, maxWidth: '60%' },
})
