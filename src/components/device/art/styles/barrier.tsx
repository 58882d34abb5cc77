/*
 * Draws an arm barrier at the stage of opening that `p` holds. Cabinet, ground line and far
 * support stand still, and only the arm turns, through one animated style. Both sides share the
 * same arm, and `post` picks its box, its pivot and the sign of the turn. The cabinet is drawn
 * last so that it lies over the arm's hinged end.
 */
import { useAnimatedStyle } from 'react-native-reanimated'
import { Rect } from 'react-native-svg'
import { type Drawing, Hinged, Layer, Lines, rect, standing } from '../drawing'
import { Frame, GROUND } from './parts'

const LENGTH = 140

/** An arm that lifts from its cabinet, which is on the left for `post` −1. */
export function Barrier({ post, ...drawing }: Drawing & { post: -1 | 1 }) {
  const { u, s, ink, p } = drawing
  const left = post === -1
  // With `post` −1 and `p` at 1 this is −86°, which lifts the free right end about x 34; +86°
  // lifts the left end about x 166.
  const turn = useAnimatedStyle(() => ({ transform: [{ rotate: `${86 * post * p.get()}deg` }] }))
  return (
    <>
      <Frame {...drawing} shapes={[GROUND, standing(left ? 172 : 22, 120, 6, 26)]} />
      <Hinged u={u} box={[left ? 34 : 26, 98, LENGTH, 7]} about={[left ? 34 : 166, 101.5]} turn={turn}>
        <Layer u={u} box={[0, 0, LENGTH, 7]}>
          <Lines u={u} ink={ink} width={s} shapes={[rect(0, 0, LENGTH, 7, 3)]} filled />
          {[0.2, 0.45, 0.7].map(at => (
            <Rect
              key={at}
              x={at * LENGTH}
              width={0.12 * LENGTH}
              height={7}
              fill="#E5484D"
              fillOpacity={0.85}
            />
          ))}
        </Layer>
      </Hinged>
      <Layer u={u} box={[left ? 25 : 157, 92, 18, 54]}>
        <Lines u={u} ink={ink} width={s} shapes={[standing(0, 0, 18, 54)]} filled soft />
      </Layer>
    </>
  )
}
