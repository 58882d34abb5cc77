import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useRowDir } from '@/i18n/i18n'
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
      <View style={[styles.chips, { flexDirection: useRowDir() }]}>{children}</View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { gap: space.sm },
  chips: { flexWrap: 'wrap', alignItems: 'center', gap: space.sm, rowGap: space.md },
})
