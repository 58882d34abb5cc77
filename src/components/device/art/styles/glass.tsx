/*
 * Draws a glass entrance with either two panes that part from x 100 or a single one across the
 * whole doorway. Each pane gets its start, width and direction from the parent and moves itself
 * with `p`. The doorway is painted before the panes so that it shows through and beside them, and
 * the ground line after them so that it stays on top.
 */
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import type { DoorSide } from '@/model/doors/door-styles'
import { boxStyle, type Drawing, glint, Layer, Lines, Opening, rect, upright, useReveal } from '../drawing'
import { Frame, GROUND } from './parts'

const HEIGHT = 108

interface GlassProps extends Drawing {
  /** The tint of the panes. */
  glass: string
  side: DoorSide
}

/** Panes that slide apart in the middle, or one that slides to its side. */
export function Glass({ side, glass, ...drawing }: GlassProps) {
  const { u, s, ink, p } = drawing
  const reveal = useReveal(p)
  const pane = { ...drawing, glass }
  return (
    <>
      <Frame {...drawing} shapes={[upright(33.5, 38, HEIGHT), upright(166.5, 38, HEIGHT)]} />
      <Layer u={u} box={[32, 24, 136, 14]}>
        <Lines u={u} ink={ink} width={s} shapes={[rect(0, 0, 136, 14)]} filled />
      </Layer>
      <Opening style={boxStyle(u, [38, 38, 124, HEIGHT])} ink={ink} reveal={reveal} />
      {side === 'both' ? (
        <>
          <GlassPane {...pane} x={38} w={62} dir={-1} />
          <GlassPane {...pane} x={100} w={62} dir={1} />
        </>
      ) : (
        <GlassPane {...pane} x={38} w={124} dir={side === 'left' ? -1 : 1} />
      )}
      <Frame {...drawing} shapes={[GROUND]} />
    </>
  )
}

interface GlassPaneProps extends Drawing {
  x: number
  w: number
  dir: -1 | 1
  glass: string
}

function GlassPane({ x, w, dir, glass, u, s, ink, p }: GlassPaneProps) {
  // The way is 92 % of the pane's own width, so a strip stays in the doorway: a pane of 62 moves
  // by about 57 and leaves about 5, one of 124 leaves about 10. `dir` gives the sign, and `u`
  // turns canvas units into the size on screen.
  const slide = useAnimatedStyle(() => ({ transform: [{ translateX: 0.92 * w * dir * u * p.get() }] }))
  const glints = [0.3, 0.42].map(y => glint(0.25 * w, y * HEIGHT, 0.3 * w, -40))
  return (
    <Animated.View style={[boxStyle(u, [x, 38, w, HEIGHT]), { backgroundColor: glass }, slide]}>
      <Layer u={u} box={[0, 0, w, HEIGHT]}>
        <Lines u={u} ink={ink} width={s} shapes={[rect(0, 0, w, HEIGHT)]} />
        <Lines u={u} ink={ink} width={Math.max(0.75, 0.6 * s)} shapes={glints} />
      </Layer>
    </Animated.View>
  )
}
