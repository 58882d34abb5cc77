/*
 * Picks the drawing for a door's type and fills in what its description leaves open. The clipping
 * view around it matters to the drawings that slide or swing parts past the canvas. The tint is
 * taken out of the shared props, so only the glass door receives it.
 */
import { StyleSheet, View } from 'react-native'
import type { DoorStyle } from '@/model/doors/door-styles'
import type { Drawing } from '../drawing'
import { Barrier } from './barrier'
import { Folding } from './folding'
import { Glass } from './glass'
import { Rolling } from './rolling'
import { Sliding } from './sliding'
import { Swing } from './swing'
import { Tilt } from './tilt'

interface StyledProps extends Drawing {
  style: DoorStyle
  /** The tint of glass. */
  glass: string
}

/** A door as its owner described it. What leaves the canvas as it opens is cut off. */
export const Styled = (props: StyledProps) => (
  <View style={styles.canvas}>
    <StyledDrawing {...props} />
  </View>
)

function StyledDrawing({ style: { type, leaves, opens, side }, glass, ...drawing }: StyledProps) {
  // Drawings that need one definite side get left for anything but `right`, which includes `both`
  // and no side at all.
  const toSide = side === 'right' ? 1 : -1
  const hinged = { ...drawing, hinge: toSide, out: opens === 'out' } as const
  switch (type) {
    case 'shutter':
      return <Rolling {...drawing} slats />
    case 'sectional':
      return <Rolling {...drawing} slats={false} />
    case 'tilt':
      return <Tilt {...drawing} />
    case 'sliding':
      return <Sliding {...drawing} dir={toSide} />
    case 'swing':
      // A gate has two leaves unless told otherwise, a door one. With two, `hinge` has no effect,
      // since each leaf hangs on its own outer side.
      return <Swing {...hinged} gate leaves={leaves ?? 2} />
    case 'door':
      return <Swing {...hinged} gate={false} leaves={leaves ?? 1} />
    case 'folding':
      return <Folding {...drawing} side={side ?? 'left'} />
    case 'barrier':
      return <Barrier {...drawing} post={toSide} />
    case 'glass':
      return <Glass {...drawing} glass={glass} side={side ?? 'both'} />
  }
}

const styles = StyleSheet.create({ canvas: { ...StyleSheet.absoluteFill, overflow: 'hidden' } })
