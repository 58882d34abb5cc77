/*
 * Draws an up-and-over door as a single barred panel that turns about the middle of its upper
 * edge, with still rails and header around it.
 */
import { useAnimatedStyle } from 'react-native-reanimated'
import { type Box, boxStyle, type Drawing, Fill, Hinged, Opening, rect, useReveal } from '../drawing'
import { Barred, Frame, guideRails } from './parts'

const DOORWAY: Box = [30, 44, 140, 102]

/** One panel whose lower edge swings up and inwards. */
export function Tilt(drawing: Drawing) {
  const { u, ink, p } = drawing
  const reveal = useReveal(p)
  // The negative angle takes the lower edge away from the viewer. The perspective, five times the
  // door's height, stands first so that it applies to the turn.
  const turn = useAnimatedStyle(() => ({
    transform: [{ perspective: 5 * DOORWAY[3] * u }, { rotateX: `${-82 * p.get()}deg` }],
  }))
  return (
    <>
      <Frame {...drawing} shapes={[...guideRails(34), rect(24, 34, 152, 10)]} />
      <Opening style={boxStyle(u, DOORWAY)} ink={ink} reveal={reveal} />
      <Hinged u={u} box={DOORWAY} about={[100, 44]} turn={turn}>
        <Fill ink={ink} reveal={reveal} />
        <Barred {...drawing} width={140} height={102} n={8} k={0.8} />
      </Hinged>
    </>
  )
}
