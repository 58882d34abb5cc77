import { View } from 'react-native'
import Svg, { Path, Rect } from 'react-native-svg'
import { useTheme } from '@/ui/theme'

/** The gate that the person is to look at. */
export function GateDrawing({ compact = false }: { compact?: boolean }) {
  const { c } = useTheme()
  const scale = compact ? 0.78 : 1
  const line = { stroke: c.accent, strokeWidth: 2.4 }
  return (
    <View
      style={{ minHeight: compact ? 116 : 150, alignItems: 'center', justifyContent: 'center' }}
      aria-hidden
    >
      <Svg viewBox="0 0 192 140" width={192 * scale} height={140 * scale}>
        <Path d="M27 127V27a8 8 0 0 1 8-8h122a8 8 0 0 1 8 8v100" fill={c.surface} {...line} />
        <Path d="M43 127V44h106v83" fill={c.surface3} {...line} />
        <Path d="M44 62h104M44 79h104M44 96h104M44 113h104" stroke={c.borderStrong} strokeWidth={1.7} />
        <Rect x={86} y={30} width={20} height={2.4} rx={1.2} fill={c.accent} />
        <Rect x={15} y={126} width={162} height={2.4} rx={1.2} fill={c.accent} />
      </Svg>
    </View>
  )
}
