import { StyleSheet, View } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { Icon } from '@/ui/icon'
import { radius, space, useTheme } from '@/ui/theme'

/** For what is about to move a gate. */
export function SafetyLine() {
  const { c } = useTheme()
  const { t } = useT()
  return (
    <View style={[styles.line, { flexDirection: useRowDir(), backgroundColor: c.warmSoft }]}>
      <Icon name="warning-outline" size={20} color={c.warmInk} />
      <AppText variant="caption" color={c.warmInk} style={styles.text}>
        {t('ready.safety')}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  line: { alignItems: 'center', gap: space.sm, padding: space.md, borderRadius: radius.field },
  text: { flexShrink: 1 },
})
