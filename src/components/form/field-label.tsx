import { StyleSheet, View } from 'react-native'
import { useRowDir } from '@/i18n/i18n'
import { Icon, type IconName } from '@/ui/icon'
import { space, useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'

/** Stands above a field. Screen readers go by the field's own `aria-label`. */
export function FieldLabel({ icon, text }: { icon?: IconName; text: string }) {
  const { c } = useTheme()
  return (
    <View style={[styles.row, { flexDirection: useRowDir() }]}>
      {icon && <Icon name={icon} size={20} color={c.accent} />}
      <AppText variant="label" weight="semi" style={styles.text}>
        {text}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { alignItems: 'center', gap: space.sm },
  text: { flexShrink: 1, lineHeight: 21 },
})
