import { across, type Box, type Drawing, Layer, Lines, rect, standing, upright } from '../drawing'

type Still = Omit<Drawing, 'p'>

const CANVAS: Box = [0, 0, 200, 150]

/** Where a panel runs that goes up, from its header down to the floor. */
export const guideRails = (top: number) => [upright(22.5, top, 146 - top), upright(177.5, top, 146 - top)]

export const GROUND = across(4, 146, 192)

/** Lines of the main stroke that keep still. */
export const Frame = ({ u, s, ink, shapes }: Still & Pick<Parameters<typeof Lines>[0], 'shapes'>) => (
  <Layer u={u} box={CANVAS}>
    <Lines u={u} ink={ink} width={s} shapes={shapes} />
  </Layer>
)

/** The two posts between which a gate moves. */
export const POSTS = [standing(21, 52, 9, 94), standing(170, 52, 9, 94)]

interface BarredProps extends Still {
  width: number
  height: number
  /** How many spaces the bars leave. */
  n: number
  /** Their weight. */
  k?: number
}

/** An outlined panel with upright bars and a rail. */
export function Barred({ u, s, ink, width, height, n, k = 1 }: BarredProps) {
  const edge = s / u
  const inside = { width: width - 2 * edge, height: height - 2 * edge }
  const bars = Array.from({ length: n - 1 }, (_, at) =>
    upright(edge + ((at + 1) / n) * inside.width, edge + 0.08 * inside.height, 0.84 * inside.height),
  )
  return (
    <Layer u={u} box={[0, 0, width, height]}>
      <Lines u={u} ink={ink} width={s} shapes={[rect(0, 0, width, height)]} />
      <Lines u={u} ink={ink} width={Math.max(0.75, 0.55 * s * k)} shapes={bars} />
      <Lines
        u={u}
        ink={ink}
        width={Math.max(0.75, 0.7 * s)}
        shapes={[across(edge, edge + 0.46 * inside.height, inside.width)]}
      />
    </Layer>
  )
}
