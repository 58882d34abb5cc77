import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { MirroredRow } from '@/ui/mirrored-row'
import { space, useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'

/** What the chips under it choose. */
export function ChipRow({ label, children }: { label: string; children: ReactNode }) {
  const { c } = useTheme()
  return (
    <View style={styles.row}>
      <AppText variant="label" weight="semi" color={c.textDim}>
        {label}
      </AppText>
      <MirroredRow style={styles.chips}>{children}</MirroredRow>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { gap: space.sm },
  chips: { flexWrap: 'wrap', alignItems: 'center', gap: space.sm, rowGap: space.md },
})
