/*
 * Draws a gate that slides sideways as one piece, with its opening below it and the posts above
 * it, so that it passes behind them.
 */
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { across, boxStyle, type Drawing, Fill, Layer, Lines, Opening, useReveal } from '../drawing'
import { Barred, Frame, POSTS } from './parts'

/** A gate that runs behind its post: to the left for `dir` −1. */
export function Sliding({ dir, ...drawing }: Drawing & { dir: -1 | 1 }) {
  const { u, s, ink, p } = drawing
  const reveal = useReveal(p)
  // The gate is 140 wide and moves by 136, so 4 units stay in sight beside the post. With `dir` −1
  // its right edge goes from 170 to 34.
  const slide = useAnimatedStyle(() => ({ transform: [{ translateX: 136 * dir * u * p.get() }] }))
  return (
    <>
      <Opening style={boxStyle(u, [30, 60, 140, 86])} ink={ink} reveal={reveal} />
      <Animated.View style={[boxStyle(u, [30, 60, 140, 84]), slide]}>
        <Fill ink={ink} reveal={reveal} />
        <Barred {...drawing} width={140} height={84} n={12} />
      </Animated.View>
      <Frame {...drawing} shapes={POSTS} />
      <Layer u={u} box={[0, 0, 200, 150]}>
        <Lines u={u} ink={ink} width={0.6 * s} shapes={[across(0, 144, 200)]} />
      </Layer>
    </>
  )
}
