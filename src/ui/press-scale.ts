import { type GestureResponderEvent, StyleSheet, type ViewStyle } from 'react-native'
import {
  Easing,
  type EasingFunction,
  type EasingFunctionFactory,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'

type PressHandler = ((event: GestureResponderEvent) => void) | null | undefined

interface PressScaleOptions {
  onPressIn?: PressHandler
  onPressOut?: PressHandler
  easing?: EasingFunction | EasingFunctionFactory
}

/** Shrinks what is drawn under the finger; the area that takes the touch keeps its size. */
export function usePressScale(
  to: number,
  { onPressIn, onPressOut, easing = Easing.inOut(Easing.quad) }: PressScaleOptions,
) {
  const scale = useSharedValue(1)
  const run = (value: number) => scale.set(withTiming(value, { duration: 120, easing }))
  return {
    scaled: useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] })),
    press: {
      pressRetentionOffset: 16,
      onPressIn(event: GestureResponderEvent) {
        run(to)
        onPressIn?.(event)
      },
      onPressOut(event: GestureResponderEvent) {
        run(1)
        onPressOut?.(event)
      },
    },
  }
}

/** Divides a style between the pressable, which stands among its siblings, and the view drawn inside it. */
export function splitStyle(style: unknown, placement: readonly (keyof ViewStyle)[]) {
  const all = Object.entries(StyleSheet.flatten(style as ViewStyle) ?? {})
  const isPlacement = ([key]: [string, unknown]) => placement.includes(key as keyof ViewStyle)
  return {
    outer: Object.fromEntries(all.filter(isPlacement)) as ViewStyle,
    inner: Object.fromEntries(all.filter(entry => !isPlacement(entry))) as ViewStyle,
  }
}
