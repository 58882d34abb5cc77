import { StyleSheet, View } from 'react-native'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { space, useTheme } from '@/ui/theme'

export function OrDivider() {
  const { c } = useTheme()
  const { t } = useT()
  const line = <View style={[styles.line, { backgroundColor: c.border }]} />
  return (
    <View style={styles.divider}>
      {line}
      <AppText variant="caption" color={c.textDim}>
        {t('common.or')}
      </AppText>
      {line}
    </View>
  )
}

const styles = StyleSheet.create({
  divider: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  line: { flex: 1, height: 1 },
})
