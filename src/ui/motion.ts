import { useSyncExternalStore } from 'react'
import { Easing } from 'react-native-reanimated'
import { display } from '@/platform'

export const EASE_OUT = Easing.bezier(0.23, 1, 0.32, 1)
export const EASE_IN_OUT = Easing.bezier(0.77, 0, 0.175, 1)

export const useReduceMotion = () => useSyncExternalStore(display.subscribe, display.reduceMotion)
export const useReduceTransparency = () => useSyncExternalStore(display.subscribe, display.reduceTransparency)
