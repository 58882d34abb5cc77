import type { ReactNode } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { GestureDetector } from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import type { Hold } from './use-hold'

interface HoldAreaProps {
  hold: Hold
  /** Its size under the finger, as a share of the whole. */
  scaleTo: number
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** The part of a control that is held. */
export function HoldArea({
  hold: { gesture, press, shake, button },
  scaleTo,
  style,
  children,
}: HoldAreaProps) {
  const moved = useAnimatedStyle(() => ({
    transform: [{ translateX: shake.get() }, { scale: 1 - (1 - scaleTo) * press.get() }],
  }))
  return (
    <GestureDetector gesture={gesture} touchAction="pan-y">
      {/* Not the button itself: in a browser that would lose a mouse that leaves it. */}
      <Animated.View style={moved}>
        <View {...button} style={style}>
          {children}
        </View>
      </Animated.View>
    </GestureDetector>
  )
}
