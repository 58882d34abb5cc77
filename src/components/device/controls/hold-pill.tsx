/*
 * Draws a compact hold control with a lock, a short caption and a fill that follows the hold. The
 * actions go to the hold hook, whose progress moves the fill, while a separate pulse, driven by
 * the time of success, tints the pill and swaps the lock for a tick. Both work through animated
 * styles on layers that are always mounted. Those layers ignore touches, so the hold area below
 * receives them.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { LockGlyph } from '@/ui/glyphs'
import { HoldArea } from '@/ui/hold/hold-area'
import { useSuccessPulse } from '@/ui/hold/hold-motion'
import { type HoldActions, useHold } from '@/ui/hold/use-hold'
import { Icon } from '@/ui/icon'
import { useTheme } from '@/ui/theme'

interface HoldPillProps extends HoldActions {
  tint: string
  successAt?: number
  /** What a screen reader says. */
  actionLabel: string
}

const GLYPH = 15

/**
 * The hold control of a door in a list. Its lock stands on the left in every language, and it keeps its size: the name
 * beside it needs the room.
 */
export function HoldPill({ tint, successAt, actionLabel, ...actions }: HoldPillProps) {
  const { c, g, okCtl } = useTheme()
  const { t } = useT()
  // The same `actions` are read again below for `busy` and `disabled`, so looks and behaviour
  // follow one source.
  const hold = useHold({ ...actions, label: actionLabel })
  const success = useSuccessPulse(successAt)
  // In the dark look the colours of controls are too dark to be read.
  const ink = tint === okCtl ? c.ok : g.hiTint

  // The percentage refers to the layer's own width, which is that of the pill. At a progress of
  // 0.25 it is shifted by −75 %, so the left quarter is covered; at 0 it lies wholly outside and
  // is clipped.
  const fill = useAnimatedStyle(() => ({ transform: [{ translateX: `${100 * (hold.fill.get() - 1)}%` }] }))
  const wash = useAnimatedStyle(() => ({ opacity: 0.22 * success.get() }))
  // Lock and tick fade against each other: at a pulse of 0.3 they have 0.7 and 0.3. The spinner
  // sits in the same layer as the lock and fades with it.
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
          opacity: actions.disabled ? 0.45 : 1,
        },
      ]}
    >
      <Animated.View style={[StyleSheet.absoluteFill, styles.fill, { backgroundColor: tint }, fill]} />
      <Animated.View
        style={[StyleSheet.absoluteFill, styles.untouchable, { backgroundColor: okCtl }, wash]}
      />
      <View style={styles.glyph}>
        <Animated.View style={lock}>
          {actions.busy ? (
            <ActivityIndicator size="small" color={ink} style={styles.spinner} />
          ) : (
            <LockGlyph size={GLYPH} color={ink} />
          )}
        </Animated.View>
        <Animated.View style={[StyleSheet.absoluteFill, tick]}>
          <Icon name="checkmark" size={GLYPH} color={okCtl} />
        </Animated.View>
      </View>
      <AppText variant="caption" weight="bold" color={ink} numberOfLines={1} style={styles.caption}>
        {t('home.hold')}
      </AppText>
    </HoldArea>
  )
}

/**
 * `direction` pins the order of lock and caption to left-to-right, and the hidden overflow clips
 * the fill to the round ends. Spinner and lock have the same box, so the caption doesn't move when
 * the pill becomes busy.
 */
const styles = StyleSheet.create({
  caption: { fontSize: 12.5, lineHeight: 16, flexShrink: 1 },
  pill: {
    direction: 'ltr',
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
  spinner: { width: GLYPH, height: GLYPH, transform: [{ scale: 0.7 }] },
})
