import Svg, { Path, Rect } from 'react-native-svg'

interface GlyphProps {
  size: number
  color?: string
}

/** The padlock of a control that opens a door. */
export function LockGlyph({ size, color = '#FFFFFF' }: GlyphProps) {
  const line = { stroke: color, strokeWidth: Math.max(2, (1.5 * 24) / size), fill: 'none' }
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24">
      <Rect x={5} y={11} width={14} height={10} rx={2.5} {...line} />
      <Path d="M8 11V7.5a4 4 0 0 1 8 0V11" {...line} />
    </Svg>
  )
}
