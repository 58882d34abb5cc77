import Animated, { type SharedValue, useAnimatedProps } from 'react-native-reanimated'
import Svg, { Circle } from 'react-native-svg'

const Arc = Animated.createAnimatedComponent(Circle)

interface RingArcProps {
  /** Outer diameter. */
  size: number
  stroke: number
  color: string
  /** How much of the circle shows, clockwise from the top. */
  fraction: SharedValue<number>
}

/** An arc that the animation engine draws by itself, on time also while the app is busy. */
export function RingArc({ size, stroke, color, fraction }: RingArcProps) {
  const radius = (size - stroke) / 2
  const length = 2 * Math.PI * radius
  const arc = useAnimatedProps(() => ({ strokeDashoffset: length * (1 - fraction.get()) }))
  return (
    <Svg width={size} height={size} style={{ transform: [{ rotate: '-90deg' }] }} aria-hidden>
      <Arc
        cx={size / 2}
        cy={size / 2}
        r={radius}
        fill="none"
        stroke={color}
        strokeWidth={stroke}
        strokeDasharray={[length, length]}
        animatedProps={arc}
      />
    </Svg>
  )
}
