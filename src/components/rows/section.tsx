import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewProps, type ViewStyle } from 'react-native'
import { useRowDir } from '@/i18n/i18n'
import { GlassCard } from '@/ui/glass'
import { space, useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'

interface SectionProps extends ViewProps {
  title?: string
  /** At the end of the title's line. */
  trailing?: ReactNode
}

/** A part of a page, most often a card of rows, under its title. */
export function Section({ title, trailing, style, children, ...section }: SectionProps) {
  const { c } = useTheme()
  const flexDirection = useRowDir()
  return (
    <View {...section} style={[styles.section, style]}>
      {title !== undefined && (
        <View style={[styles.head, { flexDirection }]}>
          <AppText variant="caption" weight="bold" role="heading" color={c.textDim} style={styles.title}>
            {title}
          </AppText>
          {trailing}
        </View>
      )}
      {children}
    </View>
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

const styles = StyleSheet.create({
  section: { gap: space.sm, marginTop: space.xl },
  head: { alignItems: 'center', gap: space.md, marginHorizontal: space.sm },
  title: { flex: 1 },
  card: { overflow: 'hidden', paddingHorizontal: space.lg },
  rows: { marginTop: -1 },
})
