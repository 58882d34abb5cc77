/*
 * Draws a folding gate whose four panels squeeze together against one post, or two against each.
 * The side picks the groups, and each panel works out its own place, shift and narrowing from its
 * number and the shared `p`. The opening lies below the panels and the posts above them, so the
 * folded stack ends beside a post that stays whole.
 */
import { StyleSheet } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import type { DoorSide } from '@/model/doors/door-styles'
import { boxStyle, type Drawing, Fill, Opening, useReveal } from '../drawing'
import { Barred, Frame, POSTS } from './parts'

const WIDTH = 35
const HEIGHT = 86

const FOUR = [0, 1, 2, 3]
const TWO = [0, 1]

/** Groups of panels, counted from their post, and where they run from there. */
const GROUPS: Record<DoorSide, { post: number; dir: -1 | 1; panels: number[] }[]> = {
  left: [{ post: 30, dir: 1, panels: FOUR }],
  right: [{ post: 170, dir: -1, panels: FOUR }],
  both: [
    { post: 30, dir: 1, panels: TWO },
    { post: 170, dir: -1, panels: TWO },
  ],
}

/** Panels that fold up against their post. */
export function Folding({ side, ...drawing }: Drawing & { side: DoorSide }) {
  const { u, ink, p } = drawing
  const reveal = useReveal(p)
  return (
    <>
      <Opening style={boxStyle(u, [30, 60, 140, HEIGHT])} ink={ink} reveal={reveal} />
      {GROUPS[side].map(({ post, dir, panels }) =>
        panels.map(i => <FoldPanel key={`${post}/${i}`} {...drawing} i={i} post={post} dir={dir} />),
      )}
      <Frame {...drawing} shapes={POSTS} />
    </>
  )
}

interface FoldPanelProps extends Drawing {
  /** Its place from the post. */
  i: number
  post: number
  dir: -1 | 1
}

function FoldPanel({ i, post, dir, ...drawing }: FoldPanelProps) {
  const { u, s, ink, p } = drawing
  /** Every other panel folds the other way. */
  const turned = i % 2 === 1
  // Centre of the panel, measured from the post: the second one from the left post has 1.5 × 35 =
  // 52.5, so its box starts at 30 + 52.5 − 17.5 = 65.
  const middle = dir * (i + 0.5) * WIDTH
  const reveal = useReveal(p)
  const shade = useAnimatedStyle(() => ({ opacity: 0.35 * p.get() }))
  const fold = useAnimatedStyle(() => {
    // Shift and width use the same cosine, so neighbours keep touching. At `p` = 1 it is about
    // 0.17: the centre at 52.5 moves to about 9 from the post and the panel narrows to about 6.
    // The shift stands before the scale, which would otherwise shrink it too. The lower limit
    // keeps a panel at least one stroke `s` wide.
    const cos = Math.cos((80 * p.get() * Math.PI) / 180)
    return {
      transform: [
        { translateX: middle * (cos - 1) * u },
        { scaleX: Math.max(cos, s / (WIDTH * u)) },
        { scaleY: turned ? 1 - 0.1 * (1 - cos) : 1 },
      ],
    }
  })
  return (
    <Animated.View style={[boxStyle(u, [post + middle - WIDTH / 2, 60, WIDTH, HEIGHT]), fold]}>
      <Fill ink={ink} reveal={reveal} />
      {turned && <Animated.View style={[StyleSheet.absoluteFill, styles.shade, shade]} />}
      <Barred {...drawing} width={WIDTH} height={HEIGHT} n={3} />
    </Animated.View>
  )
}

const styles = StyleSheet.create({ shade: { backgroundColor: '#000' } })
