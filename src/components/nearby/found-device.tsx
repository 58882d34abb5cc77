import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { AppText } from '@/ui/app-text'
import { GlassCard } from '@/ui/glass-card'
import { isTextLarge } from '@/ui/large-text'
import { PressableScale } from '@/ui/pressable-scale'
import { glassWell, radius, space, useTheme } from '@/ui/theme'

interface FoundDeviceProps {
  /** A picture of the kind of device. */
  icon: ReactNode
  title: string
  /** What tells it from its neighbours. */
  caption?: ReactNode
  /** What a press does, in a word. */
  action: string
  disabled?: boolean
  onPress(): void
}

/** One of the devices nearby. All of it can be pressed: people stand on ladders. */
export function FoundDevice({ icon, title, caption, action, disabled = false, onPress }: FoundDeviceProps) {
  const theme = useTheme()
  const { c } = theme
  // Beside large letters the action would break the device's number in two.
  const flexWrap = isTextLarge() ? 'wrap' : 'nowrap'
  return (
    <PressableScale
      role="button"
      aria-label={[`${action}: ${title}`, typeof caption === 'string' && caption].filter(Boolean).join(' · ')}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
    >
      <GlassCard
        style={[styles.card, { flexDirection: useRowDir(), flexWrap, opacity: disabled ? 0.45 : 1 }]}
      >
        <View style={[glassWell(theme), styles.well]}>{icon}</View>
        <View style={styles.texts}>
          <AppText weight="bold">{title}</AppText>
          {typeof caption === 'string' ? (
            <AppText variant="caption" color={c.textDim}>
              {caption}
            </AppText>
          ) : (
            caption
          )}
        </View>
        <View style={[styles.action, { backgroundColor: c.accent }]}>
          <AppText variant="label" weight="bold" color={c.onAccent}>
            {action}
          </AppText>
        </View>
      </GlassCard>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  card: { alignItems: 'center', justifyContent: 'flex-end', gap: space.md, padding: space.lg },
  well: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  texts: { flexGrow: 1, flexShrink: 1, flexBasis: 160, gap: 2 },
  action: { paddingHorizontal: space.lg, paddingVertical: space.sm, borderRadius: radius.full },
})
