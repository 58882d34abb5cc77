import { useIsFocused } from 'expo-router'
import { type ReactNode, useState } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import Animated, { FadeInDown } from 'react-native-reanimated'

interface FocusedEnterProps {
  /** In ms. */
  duration?: number
  delay?: number
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** Lets its content come in where somebody sees it: on a page that shows when the content is first drawn. */
export function FocusedEnter({ duration = 340, delay = 0, style, children }: FocusedEnterProps) {
  const isFocused = useIsFocused()
  const [entering] = useState(() => (isFocused ? FadeInDown.duration(duration).delay(delay) : undefined))
  return (
    <Animated.View entering={entering} style={style}>
      {children}
    </Animated.View>
  )
}

interface DeviceEnterProps {
  /** The item's place in its container. */
  index: number
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

const BETWEEN_MS = 45

/** The tiles of one container come in one after the other. */
export const DeviceEnter = ({ index, ...props }: DeviceEnterProps) => (
  <FocusedEnter {...props} delay={index * BETWEEN_MS} />
)
