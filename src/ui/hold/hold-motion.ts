import { useEffect } from 'react'
import { Gesture } from 'react-native-gesture-handler'
import { ReduceMotion, type SharedValue, withDelay, withSequence, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { EASE_OUT, useRestingValue } from '../motion'

/** How long a finger has to stay on a door's control, and how long after it the next hold counts for nothing. */
export const DIAL_HOLD_MS = 500

const TAP_MS = 480
const SUCCESS_MS = 2300
const SUCCESS_WINDOW_MS = 3000

/** Fills that tell something play on a phone with reduced motion too. */
const always = ReduceMotion.Never

/** The head-shake of a control that wants to be held, not tapped. */
export function wiggle() {
  'worklet'
  return withSequence(
    withTiming(-4, { duration: 50 }),
    withTiming(4, { duration: 70 }),
    withTiming(-4, { duration: 70 }),
    withTiming(4, { duration: 60 }),
    withTiming(0, { duration: 50 }),
  )
}

/** Shows a tapper where the ring would have gone. */
export function teachFill() {
  'worklet'
  return withSequence(
    always,
    withTiming(0.3, { duration: 160, easing: EASE_OUT, reduceMotion: always }),
    withTiming(0, { duration: 320, reduceMotion: always }),
  )
}

export function successPulse() {
  'worklet'
  return withSequence(
    always,
    withTiming(1, { duration: 180, easing: EASE_OUT, reduceMotion: always }),
    withDelay(SUCCESS_MS, withTiming(0, { duration: 300, reduceMotion: always }), always),
  )
}

/** Rises to 1 and falls again when `successAt` is new and fresh; an old success stays quiet. */
export function useSuccessPulse(successAt: number | null | undefined): SharedValue<number> {
  const success = useRestingValue(0)
  useEffect(() => {
    if (successAt == null) return
    const age = Date.now() - successAt
    // A time in the future is left over from before the phone's clock was set back.
    if (age >= 0 && age <= SUCCESS_WINDOW_MS) success.set(successPulse())
  }, [successAt, success])
  return success
}

export const quickTap = (enabled: boolean) =>
  Gesture.Tap().enabled(enabled).maxDuration(TAP_MS).maxDistance(10)

/** Notices a quick tap on something that wants to be held. */
export const tapTeachGesture = (enabled: boolean, onTap: () => void) =>
  quickTap(enabled).onEnd((_, success) => {
    'worklet'
    if (success) scheduleOnRN(onTap)
  })
