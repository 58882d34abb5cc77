import { type ReactNode, useEffect } from 'react'
import Animated, {
  FadeOutUp,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated'
import { space } from '@/ui/theme'

const RISE = 25

/** A browser would draw the step that leaves over the top of the page. */
const LEAVING = 'document' in globalThis ? undefined : FadeOutUp.duration(180)

interface StepProps {
  duration: number
  delay?: number
  children: ReactNode
}

/**
 * One step of a card: comes in from below, leaves upwards. `entering` would hide it first, and browsers take the focus
 * from a field that is hidden.
 */
export function Step({ duration, delay = 0, children }: StepProps) {
  const shown = useSharedValue(0)
  useEffect(() => {
    shown.set(withDelay(delay, withTiming(1, { duration })))
  }, [shown, delay, duration])
  const style = useAnimatedStyle(() => ({
    opacity: shown.get(),
    transform: [{ translateY: (1 - shown.get()) * RISE }],
  }))
  return (
    <Animated.View exiting={LEAVING}>
      <Animated.View style={[{ gap: space.md }, style]}>{children}</Animated.View>
    </Animated.View>
  )
}
