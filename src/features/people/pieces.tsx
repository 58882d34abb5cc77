import type { ReactNode } from 'react'
import { StyleSheet, View, type ViewProps } from 'react-native'
import { useRowDir, useT } from '@/i18n/i18n'
import type { Module } from '@/model/records/module'
import { PressableScale } from '@/ui/glass'
import { Icon, type IconName } from '@/ui/icon'
import { space, useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'

interface SectionProps extends ViewProps {
  title: string
  /** At the end of the title's line. */
  trailing?: ReactNode
}

/** A part of a page under its title. */
export function Section({ title, trailing, style, children, ...section }: SectionProps) {
  return (
    <View {...section} style={[styles.section, style]}>
      <View style={[styles.title, { flexDirection: useRowDir() }]}>
        <AppText variant="label" weight="bold" role="heading" style={styles.fill}>
          {title}
        </AppText>
        {trailing}
      </View>
      {children}
    </View>
  )
}

export function Hint({ text, color }: { text: string; color?: string }) {
  const { c } = useTheme()
  return (
    <AppText variant="caption" color={color ?? c.textDim}>
      {text}
    </AppText>
  )
}

/** Where the hub is, if anybody has said. */
export function useRoom({ room }: Module): string | undefined {
  const { t } = useT()
  return room && room !== '—' && room !== t('home.needsSetup') ? room : undefined
}

export function RoomHint({ module }: { module: Module }) {
  const room = useRoom(module)
  return room === undefined ? null : <Hint text={room} />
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
  section: { gap: space.sm, marginTop: space.xl },
  title: { alignItems: 'center', gap: space.md },
  fill: { flex: 1 },
  link: { alignItems: 'center', gap: space.xs, minHeight: 24 },
})
