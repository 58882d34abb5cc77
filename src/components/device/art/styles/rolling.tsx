/*
 * Draws a door whose curtain rises behind a clipping window. Rails and box are drawn outside that
 * window and keep still, while the fill and the pattern of the curtain move up together inside it.
 * The opening lies at the bottom of the window and appears as the curtain leaves it. Both kinds of
 * door share this motion and differ in their box and in the component that draws the pattern.
 */
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { across, boxStyle, type Drawing, Fill, Layer, Lines, Opening, rect, useReveal } from '../drawing'
import { Frame, guideRails } from './parts'

const WIDTH = 140
const HEIGHT = 94
/** The curtain's lowest part stays in sight under the roll box. */
const TRAVEL = 0.9 * HEIGHT

/** A curtain that goes up: a roller shutter, or with `slats` off a sectional door. */
export function Rolling({ slats, ...drawing }: Drawing & { slats: boolean }) {
  const { u, s, ink, p } = drawing
  const reveal = useReveal(p)
  // The curtain moves up by 84.6 of its 94 units at `p` = 1, so its lowest 9.4 remain. The
  // window's hidden overflow cuts off the rest, which would otherwise be drawn across the box and
  // above it.
  const rise = useAnimatedStyle(() => ({ transform: [{ translateY: -TRAVEL * u * p.get() }] }))
  const Curtain = slats ? Slats : Sections
  return (
    <>
      <Frame
        {...drawing}
        shapes={
          slats ? [...guideRails(34), rect(24, 34, 152, 18, 4)] : [...guideRails(42), rect(24, 42, 152, 10)]
        }
      />
      <View style={[boxStyle(u, [30, 52, WIDTH, HEIGHT]), { overflow: 'hidden' }]}>
        <Opening style={StyleSheet.absoluteFill} ink={ink} reveal={reveal} />
        <Animated.View style={[StyleSheet.absoluteFill, rise]}>
          <Fill ink={ink} reveal={reveal} />
          <Layer u={u} box={[0, 0, WIDTH, HEIGHT]}>
            <Curtain u={u} s={s} ink={ink} />
          </Layer>
        </Animated.View>
      </View>
    </>
  )
}

type CurtainProps = Omit<Drawing, 'p'>

/**
 * Twelve lines from 7.5 to 90, all above the lower edge at 94.
 */
const SLATS = Array.from({ length: 12 }, (_, at) => across(0, 7.5 * (at + 1), WIDTH))

function Slats({ u, s, ink }: CurtainProps) {
  // Stroke widths are sizes on screen but shapes use canvas units, hence the division by `u`. The
  // bottom rail is placed by its own thickness above the edge, and the handle 7 units higher.
  const rail = 2.2 * (s / u)
  const handle = 0.12 * WIDTH
  return (
    <>
      <Lines u={u} ink={ink} width={Math.max(0.75, 0.55 * s)} shapes={SLATS} />
      <Lines u={u} ink={ink} width={s} shapes={[rect(0, 0, WIDTH, HEIGHT)]} />
      <Lines u={u} ink={ink} width={2.2 * s} shapes={[across(0, HEIGHT - rail, WIDTH)]} />
      <Lines
        u={u}
        ink={ink}
        width={3 * u}
        shapes={[across((WIDTH - handle) / 2, HEIGHT - rail - 7, handle)]}
      />
    </>
  )
}

const FOUR = [0, 1, 2, 3]
const SEAMS = [23.5, 47, 70.5].map(y => across(0, y, WIDTH))

/**
 * One recess in each of four columns and four sections. The last column ends at 8.5 + 99 + 24 =
 * 131.5, which leaves the same 8.5 on the right as on the left.
 */
const RECESSES = FOUR.flatMap(row => FOUR.map(column => rect(8.5 + 33 * column, 7.5 + 23.5 * row, 24, 11)))

const Sections = ({ u, s, ink }: CurtainProps) => (
  <>
    <Lines u={u} ink={ink} width={s} shapes={[rect(0, 0, WIDTH, HEIGHT), ...SEAMS]} />
    <Lines u={u} ink={ink} width={Math.max(0.75, 0.55 * s)} shapes={RECESSES} />
  </>
)
