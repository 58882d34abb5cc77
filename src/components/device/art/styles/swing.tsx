/*
 * Draws doors and gates whose leaves turn about upright hinges, in perspective. The kind and the
 * number of leaves fix the doorway, which is then given to one leaf or split in half between two.
 * Each leaf animates itself from the shared `p`, so a pair moves in step. The frame and the
 * opening come first, so an open leaf is drawn over them.
 */
import { useAnimatedStyle } from 'react-native-reanimated'
import {
  type Box,
  boxStyle,
  type Drawing,
  Fill,
  Hinged,
  Layer,
  Lines,
  Opening,
  rect,
  standing,
  upright,
  useReveal,
} from '../drawing'
import { Barred, Frame, POSTS } from './parts'

interface Hinges {
  /** The side of the hinges: −1 is left, 1 right. */
  hinge: -1 | 1
  /** Swings towards the viewer. */
  out: boolean
  /** A gate with bars between posts, or the door of a building. */
  gate: boolean
}

interface SwingProps extends Drawing, Hinges {
  leaves: 1 | 2
}

export function Swing({ leaves, hinge, out, gate, ...drawing }: SwingProps) {
  const { u, ink, p } = drawing
  const reveal = useReveal(p)
  const [x, y, w, h] = doorway(gate, leaves)
  const leaf = { ...drawing, y, h, out, gate }
  return (
    <>
      <Frame {...drawing} shapes={gate ? POSTS : [standing(x - 6, y - 6, w + 12, h + 6)]} />
      <Opening style={boxStyle(u, [x, y, w, h])} ink={ink} reveal={reveal} />
      {leaves === 1 ? (
        <Leaf {...leaf} x={x} w={w} hinge={hinge} />
      ) : (
        <>
          <Leaf {...leaf} x={x} w={w / 2} hinge={-1} />
          <Leaf {...leaf} x={x + w / 2} w={w / 2} hinge={1} />
        </>
      )}
    </>
  )
}

/**
 * Every doorway ends at 146, the height of the ground: 60 + 86 for a gate, 30 + 116 for a door. A
 * gate keeps its width for one or two leaves because its posts are fixed.
 */
function doorway(gate: boolean, leaves: 1 | 2): Box {
  if (gate) return [30, 60, 140, 86]
  return leaves === 1 ? [70, 30, 60, 116] : [48, 30, 104, 116]
}

interface LeafProps extends Drawing, Hinges {
  x: number
  y: number
  w: number
  h: number
}

function Leaf({ x, y, w, h, hinge, out, gate, ...drawing }: LeafProps) {
  const { u, s, ink, p } = drawing
  const reveal = useReveal(p)
  // Hinge and direction each flip the sign: a left leaf goes to −74° outwards and to 74° inwards,
  // a right one the other way round.
  const angle = 74 * hinge * (out ? 1 : -1)
  // The viewing distance grows with the leaf, so narrow and wide ones are distorted alike. It has
  // to come before the rotation in the transform list to act on it.
  const distance = (out ? 5 : 4) * w * u
  const turn = useAnimatedStyle(() => ({
    transform: [{ perspective: distance }, { rotateY: `${angle * p.get()}deg` }],
  }))
  // A leaf that comes closer grows: seen from low down it grows upwards, where the canvas has room.
  const eye = out ? y + h - 12 : y + h / 2
  // The pivot lies on the hinged edge, so that edge stays put while the free one moves. Bars
  // follow the width: a leaf of 140 gets 12 spaces, one of 70 gets 6, and none gets fewer than 4.
  return (
    <Hinged u={u} box={[x, y, w, h]} about={[hinge === -1 ? x : x + w, eye]} turn={turn}>
      <Fill ink={ink} reveal={reveal} />
      {gate ? (
        <Barred {...drawing} width={w} height={h} n={Math.max(4, Math.round(w / 12))} />
      ) : (
        <Panelled u={u} s={s} ink={ink} w={w} h={h} hinge={hinge} />
      )}
    </Hinged>
  )
}

type PanelledProps = Pick<LeafProps, 'u' | 's' | 'ink' | 'w' | 'h' | 'hinge'>

function Panelled({ u, s, ink, w, h, hinge }: PanelledProps) {
  const edge = s / u
  const inside = { w: w - 2 * edge, h: h - 2 * edge }
  const handle = Math.max(1.5, s)
  // Distance of the handle from the free edge: the outline, a gap of 4 and half the handle's
  // stroke, turned into canvas units. The handle then sits opposite the hinge.
  const fromEdge = edge + 4 + handle / u / 2
  return (
    <Layer u={u} box={[0, 0, w, h]}>
      <Lines u={u} ink={ink} width={s} shapes={[rect(0, 0, w, h)]} soft />
      <Lines
        u={u}
        ink={ink}
        width={Math.max(0.75, 0.6 * s)}
        shapes={[rect(edge + 0.3 * inside.w, edge + 0.1 * inside.h, 0.4 * inside.w, 0.72 * inside.h)]}
      />
      <Lines
        u={u}
        ink={ink}
        width={handle}
        shapes={[upright(hinge === -1 ? w - fromEdge : fromEdge, edge + 0.46 * inside.h, 16)]}
      />
    </Layer>
  )
}
