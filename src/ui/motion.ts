import { useEffect, useSyncExternalStore } from 'react'
import { Easing, useSharedValue, withRepeat, withTiming } from 'react-native-reanimated'
import { useInFront } from '@/navigation/in-front'
import { display } from '@/platform'

export const EASE_OUT = Easing.bezier(0.23, 1, 0.32, 1)
export const EASE_IN_OUT = Easing.bezier(0.77, 0, 0.175, 1)

export const useReduceMotion = () => useSyncExternalStore(display.subscribe, display.reduceMotion)
export const useReduceTransparency = () => useSyncExternalStore(display.subscribe, display.reduceTransparency)

/**
 * A value to animate. A tab that is hidden cuts its animations off where they are, so its values go back to rest
 * meanwhile: a door must not come back with the tick of an old success.
 */
export function useRestingValue(rest: number) {
  const value = useSharedValue(rest)
  useEffect(() => () => value.set(rest), [value, rest])
  return value
}

/** Breathes between two values, each way in `duration` ms: only while somebody can see it. */
export function useBreath(from: number, to: number, duration: number, active = true) {
  const value = useRestingValue(from)
  const breathes = useInFront() && active
  useEffect(() => {
    value.set(breathes ? withRepeat(withTiming(to, { duration }), -1, true) : from)
  }, [breathes, value, from, to, duration])
  return value
}
