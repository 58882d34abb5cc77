import { StyleSheet } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { AppText } from '@/ui/app-text'
import { GlassCard } from '@/ui/glass-card'
import { Icon, type IconName } from '@/ui/icon'
import { PressableScale } from '@/ui/pressable-scale'
import { radius, space, useTheme } from '@/ui/theme'

interface NotePillProps {
  icon: IconName
  text: string
  onPress?(): void
  /** Where a line of the language starts, instead of in the middle. */
  atStart?: boolean
}

/** A short word about what is going on; with an action, the way to change it. */
export function NotePill({ icon, text, onPress, atStart = false }: NotePillProps) {
  const { c } = useTheme()
  const flexDirection = useRowDir()
  const ink = onPress ? c.accent : c.textDim
  const start = flexDirection === 'row' ? 'flex-start' : 'flex-end'
  const place = { alignSelf: atStart ? start : 'center' } as const
  const pill = (
    <GlassCard radius={radius.full} style={[styles.pill, place, { flexDirection }]}>
      <Icon name={icon} size={16} color={ink} />
      <AppText variant="caption" weight="semi" aria-live="polite" color={ink} style={styles.text}>
        {text}
      </AppText>
    </GlassCard>
  )
  if (!onPress) return pill
  return (
    <PressableScale role="button" hitSlop={6} onPress={onPress} style={[styles.button, place]}>
      {pill}
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  button: { maxWidth: '100%' },
  pill: {
    maxWidth: '100%',
    alignItems: 'center',
    gap: space.sm,
    minHeight: 36,
    paddingHorizontal: 14,
    paddingVertical: 6,
  },
  text: { flexShrink: 1 },
})
