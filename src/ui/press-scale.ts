import type { GestureResponderEvent } from 'react-native'
import {
  Easing,
  type EasingFunction,
  type EasingFunctionFactory,
  useAnimatedStyle,
  withTiming,
} from 'react-native-reanimated'
import { useRestingValue } from './motion'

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
  const scale = useRestingValue(1)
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
