import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { GlassCard } from '@/ui/glass'
import { space, useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'

export function SectionLabel({ text }: { text: string }) {
  const { c } = useTheme()
  return (
    <AppText variant="caption" weight="bold" role="heading" color={c.textDim} style={styles.label}>
      {text}
    </AppText>
  )
}

/** A card of rows. Which of them are there may change: each draws the rule above itself, the first one out of sight. */
export function RowsCard({ children }: { children: ReactNode }) {
  return (
    <GlassCard style={styles.card}>
      <View style={styles.rows}>{children}</View>
    </GlassCard>
  )
}

/** What belongs together between two rules. */
export function Ruled({ style, children }: { style?: StyleProp<ViewStyle>; children: ReactNode }) {
  const { c } = useTheme()
  return <View style={[{ borderTopWidth: 1, borderTopColor: c.border }, style]}>{children}</View>
}

export function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View>
      <SectionLabel text={title} />
      <RowsCard>{children}</RowsCard>
    </View>
  )
}

const styles = StyleSheet.create({
  label: { marginTop: space.xl, marginBottom: space.sm, marginHorizontal: space.sm },
  card: { overflow: 'hidden', paddingHorizontal: space.lg },
  rows: { marginTop: -1 },
})
