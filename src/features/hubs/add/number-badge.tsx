import { StyleSheet, View } from 'react-native'
import { inDigits } from '@/i18n/digits'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { useTheme } from '@/ui/theme'

/** Joins a line of the guide to its part in the picture. */
export function NumberBadge({ n }: { n: number }) {
  const { c } = useTheme()
  return (
    <View style={[styles.badge, { backgroundColor: c.accent }]}>
      <AppText variant="caption" weight="bold" color={c.onAccent} center maxFontSizeMultiplier={1.2}>
        {inDigits(n, useT().lang)}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  badge: { width: 24, height: 24, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
})
