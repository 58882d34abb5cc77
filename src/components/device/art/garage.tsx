import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import {
  across,
  boxStyle,
  type Drawing,
  Fill,
  Layer,
  Lines,
  Opening,
  rect,
  standing,
  upright,
  useReveal,
} from './drawing'

const SEAMS = [31, 62, 94, 125, 156]
/** The panel's lowest part stays in sight under the beam. */
const TRAVEL = 0.84 * 184

export function Garage({ u, s, ink, p }: Drawing) {
  const thin = Math.max(0.75, 0.7 * s)
  const reveal = useReveal(p)
  const rise = useAnimatedStyle(() => ({ transform: [{ translateY: -TRAVEL * u * p.get() }] }))
  return (
    <>
      <Layer u={u} box={[0, 0, 360, 253]}>
        <Lines
          u={u}
          ink={ink}
          width={s}
          shapes={[
            rect(0, 2, 360, 7),
            upright(2.5, 9, 244),
            upright(357.5, 9, 244),
            standing(35, 47, 290, 206),
          ]}
        />
        <Lines u={u} ink={ink} width={thin} shapes={[standing(41, 53, 278, 200), rect(33, 240, 294, 9)]} />
      </Layer>
      <View style={[boxStyle(u, [44, 56, 272, 184]), { overflow: 'hidden' }]}>
        <Opening style={StyleSheet.absoluteFill} ink={ink} reveal={reveal} />
        <Animated.View style={[StyleSheet.absoluteFill, rise]}>
          <Fill ink={ink} reveal={reveal} />
          <Layer u={u} box={[0, 0, 272, 184]}>
            <Lines
              u={u}
              ink={ink}
              width={s}
              shapes={[rect(0, 0, 272, 184), ...SEAMS.map(y => across(0, y, 272))]}
            />
          </Layer>
        </Animated.View>
      </View>
    </>
  )
}
