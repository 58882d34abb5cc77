import { StyleSheet, View } from 'react-native'
import Animated, {
  Extrapolation,
  interpolate,
  type SharedValue,
  useAnimatedStyle,
} from 'react-native-reanimated'

interface RingArcProps {
  size: number
  stroke: number
  color: string
  /** How much of the circle shows, clockwise from the top. */
  fraction: SharedValue<number>
}

/**
 * An arc out of two half rings that turn behind half-width windows: only turns move, so the engine can
 * draw it on time while the app is busy.
 */
export function RingArc({ size, stroke, color, fraction }: RingArcProps) {
  const first = useAnimatedStyle(() => ({
    transform: [{ rotate: `${interpolate(fraction.get(), [0, 0.5], [0, 180], Extrapolation.CLAMP)}deg` }],
  }))
  const second = useAnimatedStyle(() => ({
    transform: [{ rotate: `${interpolate(fraction.get(), [0.5, 1], [0, 180], Extrapolation.CLAMP)}deg` }],
  }))
  const half = { width: size / 2, height: size, overflow: 'hidden' } as const
  const ring = { width: size, height: size, borderRadius: size / 2, borderWidth: stroke, borderColor: color }
  return (
    <View style={{ width: size, height: size }} aria-hidden>
      <View style={[styles.edge, half, { left: size / 2 }]}>
        <Animated.View style={[styles.edge, { width: size, height: size, left: -size / 2 }, first]}>
          <View style={half}>
            <View style={ring} />
          </View>
        </Animated.View>
      </View>
      <View style={[styles.edge, half, { left: 0 }]}>
        <Animated.View style={[styles.edge, { width: size, height: size, left: 0 }, second]}>
          <View style={[styles.edge, half, { left: size / 2 }]}>
            <View style={[ring, { marginLeft: -size / 2 }]} />
          </View>
        </Animated.View>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({ edge: { position: 'absolute', top: 0 } })
