import { StyleSheet } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { AppText } from '@/ui/app-text'
import { Icon, type IconName } from '@/ui/icon'
import { PressableScale } from '@/ui/pressable-scale'
import { space, useTheme } from '@/ui/theme'

interface SmallLinkProps {
  title: string
  icon?: IconName
  color?: string
  onPress(): void
}

/** A choice beside the main ones, as wide as its words. */
export function SmallLink({ title, icon, color, onPress }: SmallLinkProps) {
  const { c } = useTheme()
  const flexDirection = useRowDir()
  return (
    <PressableScale
      role="button"
      hitSlop={10}
      onPress={onPress}
      style={[styles.link, { flexDirection, alignSelf: flexDirection === 'row' ? 'flex-start' : 'flex-end' }]}
    >
      {icon && <Icon name={icon} size={15} color={color ?? c.accent} />}
      <AppText variant="caption" weight="semi" color={color ?? c.accent}>
        {title}
      </AppText>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  link: { alignItems: 'center', gap: space.xs, minHeight: 24 },
})
