import type { ReactNode } from 'react'
import { StyleSheet, View, type ViewProps } from 'react-native'
import { GlassCard } from '@/ui/glass'
import { MirroredRow } from '@/ui/mirrored-row'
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
  return (
    <View {...section} style={[styles.section, style]}>
      {title !== undefined && (
        <MirroredRow style={styles.head}>
          <AppText variant="caption" weight="bold" role="heading" color={c.textDim} style={styles.title}>
            {title}
          </AppText>
          {trailing}
        </MirroredRow>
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
export function Ruled({ style, ...view }: ViewProps) {
  const { c } = useTheme()
  return <View {...view} style={[{ borderTopWidth: 1, borderTopColor: c.border }, style]} />
}

const styles = StyleSheet.create({
  section: { gap: space.sm, marginTop: space.xl },
  head: { alignItems: 'center', gap: space.md, marginHorizontal: space.sm },
  title: { flex: 1 },
  card: { overflow: 'hidden', paddingHorizontal: space.lg },
  rows: { marginTop: -1 },
})
