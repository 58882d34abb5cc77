import type { ReactNode } from 'react'
import { Pressable, type PressableProps, type StyleProp, type ViewStyle } from 'react-native'
import Animated from 'react-native-reanimated'
import { EASE_OUT } from './motion'
import { usePressScale } from './press-scale'
import { splitStyle } from './split-style'

export interface PressableScaleProps extends Omit<PressableProps, 'style' | 'children'> {
  scaleTo?: number
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

const PLACEMENT = ['flex', 'flexGrow', 'flexShrink', 'flexBasis', 'alignSelf', 'direction'] as const

/** Every tappable thing of the kit: it gives way a little under the finger. */
export function PressableScale({
  scaleTo = 0.97,
  style,
  children,
  onPressIn,
  onPressOut,
  ...pressable
}: PressableScaleProps) {
  const { scaled, press } = usePressScale(scaleTo, { onPressIn, onPressOut, easing: EASE_OUT })
  const { outer, inner } = splitStyle(style, PLACEMENT)
  return (
    <Pressable {...pressable} {...press} style={outer}>
      <Animated.View style={[inner, fills(outer), scaled]}>{children}</Animated.View>
    </Pressable>
  )
}

/** What is drawn grows with the place that it takes. */
const fills = ({ flex, flexGrow }: ViewStyle) =>
  flex !== undefined ? { flex: 1 } : flexGrow ? { flexGrow } : null
