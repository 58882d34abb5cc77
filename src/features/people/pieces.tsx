import { StyleSheet } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import type { Module } from '@/model/records/module'
import { AppText } from '@/ui/app-text'
import { Icon, type IconName } from '@/ui/icon'
import { PressableScale } from '@/ui/pressable-scale'
import { space, useTheme } from '@/ui/theme'

/** Where the hub is, if anybody has said. */
export function useRoom({ room }: Module): string | undefined {
  const { t } = useT()
  return room && room !== '—' && room !== t('home.needsSetup') ? room : undefined
}

export function RoomHint({ module }: { module: Module }) {
  const { c } = useTheme()
  const room = useRoom(module)
  return (
    room !== undefined && (
      <AppText variant="caption" color={c.textDim}>
        {room}
      </AppText>
    )
  )
}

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
