import type { ReactNode } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { type AnimatedStyle, type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import Svg, { Path } from 'react-native-svg'
import type { Theme } from '@/ui/theme'

export interface DoorInk {
  line: string
  /** Shade of an opening, and the warm light that lies over it. */
  opening: string
  warm: string
  /** Surface of leaves, panels and curtains. */
  fill: string
}

export const doorInk = ({ dark, c }: Theme): DoorInk =>
  dark
    ? { line: '#E4EAFA', opening: 'rgba(0,0,0,0.45)', warm: 'rgba(245,158,11,0.26)', fill: c.surface2 }
    : { line: '#1E2D4D', opening: 'rgba(30,45,77,0.18)', warm: 'rgba(240,150,50,0.26)', fill: c.surface2 }

/** What every drawing gets. */
export interface Drawing {
  /** Points of one drawing unit. */
  u: number
  /** Points of the main stroke. */
  s: number
  ink: DoorInk
  /** 0 is closed, 1 open. */
  p: SharedValue<number>
}

/** Left, top, width and height in drawing units. */
export type Box = readonly [number, number, number, number]

export const boxStyle = (u: number, [left, top, width, height]: Box) =>
  ({ position: 'absolute', left: left * u, top: top * u, width: width * u, height: height * u }) as const

/** Lines that keep still or move as one, placed from the layer's own corner. */
export const Layer = ({ u, box, children }: { u: number; box: Box; children: ReactNode }) => (
  <View style={boxStyle(u, box)}>
    {/* Given in points, its size would be cut to whole ones on the phone. */}
    <Svg viewBox={`0 0 ${box[2]} ${box[3]}`} width="100%" height="100%" aria-hidden>
      {children}
    </Svg>
  </View>
)

/** Path data for a stroke of the given width, in drawing units. */
type Shape = (stroke: number) => string

/** A rectangle that holds its stroke inside its edges. */
export const rect =
  (x: number, y: number, width: number, height: number, round = 0): Shape =>
  stroke => {
    const r = Math.max(0, round - stroke / 2)
    const corner = (dx: number, dy: number) => (r ? `a${r} ${r} 0 0 1 ${dx * r} ${dy * r}` : '')
    const across = width - stroke - 2 * r
    const down = height - stroke - 2 * r
    return `M${x + stroke / 2 + r} ${y + stroke / 2}h${across}${corner(1, 1)}v${down}${corner(-1, 1)}h${-across}${corner(-1, -1)}v${-down}${corner(1, -1)}z`
  }

/** The same without its lower edge: it stands on the ground. */
export const standing =
  (x: number, y: number, width: number, height: number): Shape =>
  stroke =>
    `M${x + stroke / 2} ${y + height}v${stroke / 2 - height}h${width - stroke}v${height - stroke / 2}`

/** A line by its left and top edge. */
export const across =
  (x: number, y: number, length: number): Shape =>
  stroke =>
    `M${x} ${y + stroke / 2}h${length}`

/** An upright line by its middle, so that pairs of them stand even whatever their stroke. */
export const upright =
  (x: number, y: number, length: number): Shape =>
  () =>
    `M${x} ${y}v${length}`

/** A glint on glass: a line of that length, turned about its middle. */
export const glint =
  (x: number, y: number, length: number, degrees: number): Shape =>
  stroke => {
    const dx = (length / 2) * Math.cos((degrees * Math.PI) / 180)
    const dy = (length / 2) * Math.sin((degrees * Math.PI) / 180)
    return `M${x + length / 2 - dx} ${y + stroke / 2 - dy}l${2 * dx} ${2 * dy}`
  }

interface LinesProps extends Pick<Drawing, 'u' | 'ink'> {
  /** Points of the stroke. */
  width: number
  shapes: Shape[]
  filled?: boolean
  /** Takes the edge off the corners. */
  soft?: boolean
}

export const Lines = ({ u, ink, width, shapes, filled = false, soft = false }: LinesProps) => (
  <Path
    d={shapes.map(shape => shape(width / u)).join('')}
    stroke={ink.line}
    strokeWidth={width / u}
    strokeLinejoin={soft ? 'round' : 'miter'}
    fill={filled ? ink.fill : 'none'}
  />
)

/** Fades in as the door opens. */
export const useReveal = (p: SharedValue<number>) => useAnimatedStyle(() => ({ opacity: p.get() }))

type Reveal = ReturnType<typeof useReveal>

/** The doorway behind the moving part: it lights up as the door opens. */
export const Opening = ({ style, ink, reveal }: { style: ViewStyle; ink: DoorInk; reveal: Reveal }) => (
  <Animated.View style={[style, { backgroundColor: ink.opening }, reveal]}>
    <View style={[StyleSheet.absoluteFill, { backgroundColor: ink.warm }]} />
  </Animated.View>
)

/** Makes a moving part solid as it opens, so that it covers the light behind it. */
export const Fill = ({ ink, reveal }: { ink: DoorInk; reveal: Reveal }) => (
  <Animated.View style={[StyleSheet.absoluteFill, { backgroundColor: ink.fill }, reveal]} />
)

interface HingedProps {
  u: number
  box: Box
  /** The point of the canvas that keeps its place, and to which lines run in perspective. */
  about: readonly [x: number, y: number]
  /** The animated transform. */
  turn: AnimatedStyle<ViewStyle>
  children: ReactNode
}

/**
 * Turns its content about a point. Android turns a view about its own middle and loses every shift in depth; so the
 * view that turns is large enough to have its middle there.
 */
export function Hinged({ u, box: [left, top, width, height], about: [x, y], turn, children }: HingedProps) {
  const reachX = Math.max(x - left, left + width - x)
  const reachY = Math.max(y - top, top + height - y)
  return (
    <Animated.View style={[boxStyle(u, [x - reachX, y - reachY, 2 * reachX, 2 * reachY]), turn]}>
      <View style={boxStyle(u, [left - x + reachX, top - y + reachY, width, height])}>{children}</View>
    </Animated.View>
  )
}
