import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { useT } from '@/i18n/i18n'
import { HoldArea, LockGlyph, useHold, useSuccessPulse } from '@/ui/glass'
import { Icon } from '@/ui/icon'
import { useTheme } from '@/ui/theme'
import { AppText } from '@/ui/ui'
import { useTapHint } from './tap-hint'

interface HoldPillProps {
  tint: string
  busy: boolean
  disabled: boolean
  /** What runs. */
  phaseLabel?: string
  successAt?: number
  /** What a screen reader says. */
  actionLabel: string
  /** How to use it, for who taps. */
  hintText?: string
  onComplete(): void
  onHoldStart?(): void
}

const GLYPH = 15

/** The hold control of a door in a list. Its lock stands on the left in every language. */
export function HoldPill({
  tint,
  busy,
  disabled,
  phaseLabel,
  successAt,
  actionLabel,
  hintText,
  onComplete,
  onHoldStart,
}: HoldPillProps) {
  const { g, okCtl } = useTheme()
  const { t } = useT()
  const { hint, showHint } = useTapHint()
  const hold = useHold({ label: actionLabel, busy, disabled, onComplete, onHoldStart, onTap: showHint })
  const success = useSuccessPulse(successAt)

  const fill = useAnimatedStyle(() => ({ transform: [{ translateX: `${100 * (hold.fill.get() - 1)}%` }] }))
  const wash = useAnimatedStyle(() => ({ opacity: 0.22 * success.get() }))
  const lock = useAnimatedStyle(() => ({ opacity: 1 - success.get() }))
  const tick = useAnimatedStyle(() => ({ opacity: success.get() }))
  return (
    <HoldArea
      hold={hold}
      scaleTo={0.96}
      style={[
        styles.pill,
        {
          backgroundColor: g.btn,
          borderColor: g.border,
          borderTopColor: g.spec,
          opacity: disabled ? 0.45 : 1,
        },
      ]}
    >
      <Animated.View style={[StyleSheet.absoluteFill, styles.fill, { backgroundColor: tint }, fill]} />
      <Animated.View
        style={[StyleSheet.absoluteFill, styles.untouchable, { backgroundColor: okCtl }, wash]}
      />
      <View style={styles.glyph}>
        <Animated.View style={lock}>
          <LockGlyph size={GLYPH} color={tint} />
        </Animated.View>
        <Animated.View style={[StyleSheet.absoluteFill, tick]}>
          <Icon name="checkmark" size={GLYPH} color={okCtl} aria-hidden />
        </Animated.View>
      </View>
      <AppText variant="caption" weight="bold" color={tint} numberOfLines={2} style={styles.caption}>
        {phaseLabel ?? (hint ? (hintText ?? t('home.holdHint')) : t('home.hold'))}
      </AppText>
    </HoldArea>
  )
}

const styles = StyleSheet.create({
  /** What runs takes two lines, and no more room than that from the door's name. */
  caption: { fontSize: 12.5, lineHeight: 16, flexShrink: 1, maxWidth: 96 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 40,
    paddingHorizontal: 14,
    borderRadius: 999,
    borderWidth: 1,
    overflow: 'hidden',
  },
  fill: { opacity: 0.22, pointerEvents: 'none' },
  untouchable: { pointerEvents: 'none' },
  glyph: { width: GLYPH, height: GLYPH },
})
