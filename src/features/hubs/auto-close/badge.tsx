import { StyleSheet, View } from 'react-native'
import { Icon, type IconName } from '@/ui/icon'
import { glassSurface, useTheme } from '@/ui/theme'

const BADGE = 84

export interface StepBadgeProps {
  icon: IconName
  color?: string
}

export function StepBadge({ icon, color }: StepBadgeProps) {
  const theme = useTheme()
  return (
    <View style={[glassSurface(theme, BADGE / 2), styles.badge]}>
      <Icon name={icon} size={38} color={color ?? theme.c.accent} />
    </View>
  )
}

const styles = StyleSheet.create({
  badge: { width: BADGE, height: BADGE, alignSelf: 'center', alignItems: 'center', justifyContent: 'center' },
})
