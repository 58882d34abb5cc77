/*
 * Draws a wide hold control with a coloured disc, a word and a tick, meant to be stacked with
 * others. The hold hook supplies the progress for the fill, and the time of success drives the
 * tick. The sizes of disc, icon, padding and type are derived from the one height that the caller
 * gives. The place in the stack decides only the corners.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { HoldArea } from '@/ui/hold/hold-area'
import { useSuccessPulse } from '@/ui/hold/hold-motion'
import { type HoldActions, useHold } from '@/ui/hold/use-hold'
import { Icon, type IconName } from '@/ui/icon'
import { inkOn } from '@/ui/palette'
import { useTheme } from '@/ui/theme'

interface HoldRowProps extends HoldActions {
  tint: string
  glyph: IconName
  word: string
  /** What a screen reader says. */
  actionLabel: string
  /** Least height, from which the other measures follow. */
  height: number
  /** Its place in a stack. */
  pos: keyof typeof CORNERS
  successAt?: number
}

/**
 * Outer corners of a stack are round and those between neighbours nearly flat, so the rows read as
 * one block.
 */
const ROUND = 14
const FLAT = 5
/** Above and below. */
const CORNERS = { only: [ROUND, ROUND], first: [ROUND, FLAT], mid: [FLAT, FLAT], last: [FLAT, ROUND] }

/** One of several things that a gate can do, to be held. It fills up from where its word begins. */
export function HoldRow({
  tint,
  glyph,
  word,
  actionLabel,
  height,
  pos,
  successAt,
  ...actions
}: HoldRowProps) {
  const { g, okCtl } = useTheme()
  const { isRTL } = useT()
  const flexDirection = useRowDir()
  const hold = useHold({ ...actions, label: actionLabel })
  const success = useSuccessPulse(successAt)

  // The side from which the fill comes in. At a progress of 0.25 it is shifted by −75 % from the
  // left, or by 75 % in a right-to-left language, and a quarter is covered either way.
  const from = isRTL ? 100 : -100
  const fill = useAnimatedStyle(() => ({ transform: [{ translateX: `${from * (1 - hold.fill.get())}%` }] }))
  // Only the opacity changes. The tick keeps its room in the row at all times, so the word doesn't
  // wrap anew when it appears.
  const tick = useAnimatedStyle(() => ({ opacity: success.get() }))

  const [above, below] = CORNERS[pos]
  // For a height of 48 the disc is 31, its icon 17 and the padding at the sides 8, each rounded to
  // whole units.
  const disc = Math.round(0.64 * height)
  // Tested from the tallest down: 48 and more gives 15, 42 up to 48 gives 13.5, and anything lower
  // 12.5. The line height changes at the same 48.
  const font = height >= 48 ? 15 : height >= 42 ? 13.5 : 12.5
  return (
    <HoldArea
      hold={hold}
      scaleTo={0.97}
      style={[
        styles.row,
        {
          flexDirection,
          minHeight: height,
          paddingHorizontal: Math.round(0.16 * height),
          borderTopLeftRadius: above,
          borderTopRightRadius: above,
          borderBottomLeftRadius: below,
          borderBottomRightRadius: below,
          backgroundColor: g.btn,
          opacity: actions.disabled ? 0.45 : 1,
        },
      ]}
    >
      <Animated.View style={[StyleSheet.absoluteFill, styles.fill, { backgroundColor: tint }, fill]} />
      <View style={[styles.disc, { width: disc, height: disc, backgroundColor: tint }]}>
        {actions.busy ? (
          <ActivityIndicator size="small" color={inkOn(tint)} style={styles.spinner} />
        ) : (
          <Icon name={glyph} size={Math.round(0.55 * disc)} color={inkOn(tint)} />
        )}
      </View>
      <AppText
        weight="bold"
        numberOfLines={2}
        style={{ flex: 1, fontSize: font, lineHeight: height >= 48 ? 21 : 18 }}
      >
        {word}
      </AppText>
      <Animated.View style={[styles.tick, tick]}>
        <Icon name="checkmark" size={16} color={okCtl} />
      </Animated.View>
    </HoldArea>
  )
}

/**
 * Hidden overflow keeps the shifted fill inside the rounded corners. Fill and tick let touches
 * through to the hold area.
 */
const styles = StyleSheet.create({
  row: { alignItems: 'center', gap: 8, overflow: 'hidden' },
  fill: { opacity: 0.26, pointerEvents: 'none' },
  disc: { borderRadius: 999, alignItems: 'center', justifyContent: 'center' },
  spinner: { transform: [{ scale: 0.7 }] },
  tick: { pointerEvents: 'none' },
})
