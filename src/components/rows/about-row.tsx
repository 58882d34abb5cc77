import { StyleSheet } from 'react-native'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'

/** A fact that can't be changed, such as a serial number. */
export function AboutRow({ label, value }: { label: string; value: string }) {
  const { c } = useTheme()
  return (
    <MirroredRow style={styles.row}>
      <AppText variant="caption" color={c.textDim} style={styles.label}>
        {label}
      </AppText>
      <AppText variant="caption" weight="semi" numberOfLines={1} style={styles.value}>
        {value}
      </AppText>
    </MirroredRow>
  )
}

const styles = StyleSheet.create({
  row: { alignItems: 'center', justifyContent: 'space-between', gap: space.md },
  label: { flexShrink: 1 },
  value: { maxWidth: '60%' },
})
