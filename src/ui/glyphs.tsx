import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import Svg, { Circle, Path, Rect } from 'react-native-svg'
import { useBreath } from './motion'

interface GlyphProps {
  size: number
  color: string
}

/** Both drawings stand on a grid of 24 units; a thin line would vanish where they are small. */
const lineWidth = (units: number, leastPx: number, size: number) => Math.max(units, (leastPx * 24) / size)

/** The padlock of a control that opens a door. */
export function LockGlyph({ size, color = '#FFFFFF' }: { size: number; color?: string }) {
  const line = { stroke: color, strokeWidth: lineWidth(2, 1.5, size), fill: 'none' }
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" aria-hidden>
      <Rect x={5} y={11} width={14} height={10} rx={2.5} {...line} />
      <Path d="M8 11V7.5a4 4 0 0 1 8 0V11" {...line} />
    </Svg>
  )
}

export function DoorGlyph({ size, color }: GlyphProps) {
  const strokeWidth = lineWidth(1.75, 1.2, size)
  const line = { stroke: color, strokeWidth, fill: 'none' }
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" aria-hidden>
      <Path d="M5 21V4.5A1.5 1.5 0 0 1 6.5 3h11A1.5 1.5 0 0 1 19 4.5V21" {...line} />
      <Path d="M3 21h18" strokeLinecap="round" {...line} />
      <Circle cx={15} cy={12.5} r={1 + strokeWidth / 2} fill={color} />
    </Svg>
  )
}

/** A hub that calls: its outer ring breathes while `live`. */
export function BeaconGlyph({ size, color, live = true }: GlyphProps & { live?: boolean }) {
  const breath = useBreath(0, 1, 1200, live)
  const outer = useAnimatedStyle(() => ({
    opacity: 0.55 - 0.27 * breath.get(),
    transform: [{ scale: 1 + 0.14 * breath.get() }],
  }))
  const disc = (diameter: number) => ({ width: diameter, height: diameter, borderRadius: diameter / 2 })
  const ring = { borderColor: color, borderWidth: Math.max(1, size / 12) }
  return (
    <View style={[styles.centred, { width: size, height: size }]}>
      <Animated.View style={[StyleSheet.absoluteFill, disc(size), ring, outer]} />
      <View style={[styles.centred, disc(0.6 * size), ring, { opacity: 0.8 }]} />
      <View style={[StyleSheet.absoluteFill, styles.centred]}>
        <View style={[disc(0.26 * size), { backgroundColor: color }]} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({ centred: { alignItems: 'center', justifyContent: 'center' } })
