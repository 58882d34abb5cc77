import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { inDigits, useT } from '@/i18n/i18n'
import { GlassCard } from '@/ui/glass'
import { space, useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'

/** Rows under their title and number; nothing without rows. */
export function Group({ title, children }: { title: string; children: ReactNode[] }) {
  const { c } = useTheme()
  const { lang } = useT()
  if (children.length === 0) return null
  return (
    <View style={styles.group}>
      <AppText variant="caption" weight="semi" color={c.textDim} role="heading">
        {`${title}  ${inDigits(children.length, lang)}`}
      </AppText>
      <GlassCard style={styles.rows}>{children}</GlassCard>
    </View>
  )
}

const styles = StyleSheet.create({
  group: { gap: space.xs },
  rows: { paddingHorizontal: space.lg },
})
