import { useEffect } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import Animated, {
  interpolateColor,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import { useT } from '@/i18n/lookup'
import { pressedBySpace } from './space-key'
import { motion, radius, useTheme } from './theme'

export interface ToggleProps {
  value: boolean
  onValueChange(value: boolean): void
  disabled?: boolean
  /** The text of the row that the toggle stands in. */
  'aria-label'?: string
  /** What stands below that text. On a phone a screen reader should hear both here only. */
  hint?: string
}

const OFF_X = 3
const TRAVEL = 21

export function Toggle({ value, onValueChange, disabled = false, hint, ...label }: ToggleProps) {
  const { c, g } = useTheme()
  const { isRTL } = useT()
  const on = useSharedValue(value ? 1 : 0)
  useEffect(() => on.set(withTiming(value ? 1 : 0, { duration: motion.fast })), [value, on])

  const press = () => onValueChange(!value)
  const track = useAnimatedStyle(() => ({
    backgroundColor: interpolateColor(on.get(), [0, 1], [g.offTrack, c.accent], 'RGB', { gamma: 1 }),
  }))
  // On is where a line of the language ends.
  const knob = useAnimatedStyle(() => ({
    transform: [{ translateX: OFF_X + TRAVEL * (isRTL ? 1 - on.get() : on.get()) }],
  }))
  return (
    <Pressable
      {...label}
      accessibilityHint={hint}
      {...(!disabled && pressedBySpace(press))}
      role="switch"
      aria-checked={value}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={8}
      onPress={press}
      style={disabled && styles.disabled}
    >
      <Animated.View
        style={[
          styles.track,
          value && {
            boxShadow: `0px 4px 12px ${c.accentGlow}, inset 0px 1px 0px rgba(255,255,255,0.35)`,
          },
          track,
        ]}
      >
        <Animated.View style={[styles.knob, knob]} />
      </Animated.View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  disabled: { opacity: 0.5 },
  track: { width: 48, height: 27, borderRadius: radius.full },
  knob: {
    position: 'absolute',
    top: 3,
    left: 0,
    width: 21,
    height: 21,
    borderRadius: radius.full,
    backgroundColor: '#fff',
    boxShadow: '0px 1px 3px rgba(0,0,0,0.25)',
  },
})
