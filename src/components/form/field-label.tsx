/*
 * Shows a label with an optional icon, laid out along the reading direction. It isn't tied to any
 * field, so the field needs its own `aria-label` to have a name.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { AppText } from '@/ui/app-text'
import { Icon, type IconName } from '@/ui/icon'
import { space, useTheme } from '@/ui/theme'

interface FieldLabelProps {
  icon?: IconName
  text: string
  style?: StyleProp<ViewStyle>
}

/** Stands above a field. Screen readers go by the field's own `aria-label`. */
export function FieldLabel({ icon, text, style }: FieldLabelProps) {
  const { c } = useTheme()
  // The caller's `style` comes last and can override even the row direction. Long text shrinks and
  // wraps beside the icon.
  return (
    <View style={[styles.row, { flexDirection: useRowDir() }, style]}>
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
