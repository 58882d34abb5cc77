import { useAnimatedStyle } from 'react-native-reanimated'
import {
  type Box,
  boxStyle,
  type Drawing,
  Fill,
  glint,
  Hinged,
  Layer,
  Lines,
  Opening,
  rect,
  standing,
  upright,
  useReveal,
} from './drawing'

const LEAF: Box = [83, 43, 147, 312]
const GLINTS = [60, 69, 115, 124, 170, 179, 225, 234]

export function Door({ u, s, ink, p }: Drawing) {
  const thin = Math.max(0.75, 0.7 * s)
  const reveal = useReveal(p)
  const turn = useAnimatedStyle(() => ({
    transform: [{ perspective: 4 * LEAF[2] * u }, { rotateY: `${72 * p.get()}deg` }],
  }))
  return (
    <>
      <Layer u={u} box={[0, 0, 313, 360]}>
        <Lines
          u={u}
          ink={ink}
          width={s}
          shapes={[
            rect(0, 2, 313, 10),
            upright(3.5, 12, 348),
            upright(309.5, 12, 348),
            standing(70, 30, 173, 330),
          ]}
        />
        <Lines u={u} ink={ink} width={thin} shapes={[standing(77, 37, 159, 323)]} />
      </Layer>
      <Opening style={boxStyle(u, LEAF)} ink={ink} reveal={reveal} />
      <Hinged u={u} box={LEAF} about={[83, 199]} turn={turn}>
        <Fill ink={ink} reveal={reveal} />
        <Layer u={u} box={[0, 0, 147, 312]}>
          <Lines
            u={u}
            ink={ink}
            width={s}
            shapes={[
              rect(0, 0, 147, 312, 2),
              rect(30, 22, 38, 255),
              rect(122, 92, 6, 113),
              rect(128, 104, 8, 6),
              rect(128, 187, 8, 6),
              rect(131, 151, 8, 15, 4),
            ]}
          />
          <Lines
            u={u}
            ink={ink}
            width={thin}
            shapes={[rect(35, 27, 28, 245), ...GLINTS.map(y => glint(39, y, 20, -45))]}
          />
        </Layer>
      </Hinged>
    </>
  )
}
