import { StyleSheet, View } from 'react-native'
import Svg, { Circle, Path, Rect } from 'react-native-svg'
import { AppText } from '@/ui/app-text'
import { useTheme } from '@/ui/theme'
import { NumberBadge } from './number-badge'

const WIDTH = 150
const HEIGHT = 200

/** The badges of antenna, terminals and power port, by their middle. */
const BADGES = [
  { n: 1, x: 84, y: 18 },
  { n: 2, x: 16, y: 146 },
  { n: 3, x: 134, y: 146 },
]

/** As the terminals are marked, below their wires. */
const WIRES = [
  { name: 'COM', x: 40 },
  { name: 'NO', x: 72 },
]
const WIRE_WIDTH = 40

/** The hub with everything that somebody has to connect, in the numbers of the lines beside it. */
export function HubParts() {
  const { dark, c } = useTheme()
  const body = dark ? c.surface2 : c.surface
  const metal = { fill: c.surface3, stroke: c.borderStrong, strokeWidth: 1.5 }
  const line = { stroke: c.accent, strokeWidth: 3, strokeLinecap: 'round', fill: 'none' } as const
  return (
    <View aria-hidden style={styles.picture}>
      <Svg viewBox={`0 0 ${WIDTH} ${HEIGHT}`} width={WIDTH} height={HEIGHT}>
        <Path
          d="M100 8a16 16 0 0 0 0 22M124 8a16 16 0 0 1 0 22"
          {...line}
          strokeWidth={2.5}
          strokeOpacity={0.45}
        />
        <Rect x={108} y={8} width={8} height={52} rx={4} fill={c.text} />
        <Rect x={105} y={46} width={14} height={14} rx={3} {...metal} />

        <Rect
          x={24}
          y={56}
          width={102}
          height={82}
          rx={18}
          fill={body}
          stroke={c.accentBorder}
          strokeWidth={2}
        />
        <Circle cx={75} cy={92} r={18} fill={c.accent} />
        <Circle cx={75} cy={92} r={9} fill="none" stroke={c.onAccent} strokeWidth={2.5} />
        <Circle cx={75} cy={92} r={2.5} fill={c.onAccent} />

        <Path d="M46 146v32M66 146v32" {...line} />
        <Rect x={34} y={128} width={44} height={24} rx={4} {...metal} />
        <Circle cx={46} cy={140} r={6.5} fill={body} stroke={c.borderStrong} strokeWidth={1.5} />
        <Circle cx={66} cy={140} r={6.5} fill={body} stroke={c.borderStrong} strokeWidth={1.5} />
        <Path d="M43 143l6-6M63 143l6-6" stroke={c.textDim} strokeWidth={1.5} strokeLinecap="round" />

        <Path d="M104 146v46" stroke={c.text} strokeWidth={4} strokeLinecap="round" />
        <Rect x={93} y={130} width={22} height={10} rx={5} {...metal} />
        <Rect x={97} y={142} width={14} height={18} rx={3} fill={c.text} />
      </Svg>
      {WIRES.map(({ name, x }) => (
        <View key={name} style={[styles.wire, { left: x - WIRE_WIDTH / 2 }]}>
          <AppText variant="caption" weight="bold" center color={c.textDim} maxFontSizeMultiplier={1}>
            {name}
          </AppText>
        </View>
      ))}
      {BADGES.map(({ n, x, y }) => (
        <View key={n} style={[styles.badge, { left: x - 12, top: y - 12 }]}>
          <NumberBadge n={n} />
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  picture: { width: WIDTH, height: HEIGHT },
  badge: { position: 'absolute' },
  wire: { position: 'absolute', top: 180, width: WIRE_WIDTH },
})
