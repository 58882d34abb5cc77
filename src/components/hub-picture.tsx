import Svg, { Circle, Path, Rect } from 'react-native-svg'
import { useTheme } from '@/ui/theme'

/** The hub, wired to the entryphone and in reach of the phone. */
export function HubPicture() {
  const { dark, c } = useTheme()
  const line = { stroke: c.accent, strokeWidth: 3, strokeLinecap: 'round', fill: 'none' } as const
  return (
    <Svg viewBox="0 0 390 260" width="100%" style={{ aspectRatio: 1.5 }} aria-hidden>
      <Circle cx={195} cy={130} r={112} fill={c.accentSoft} />
      <Path d="M148 176h22a14 14 0 0 0 14-14v-18a14 14 0 0 1 14-14h22" {...line} />
      <Path d="M148 186h26a20 20 0 0 0 20-20v-18a8 8 0 0 1 8-8h18" {...line} strokeOpacity={0.35} />

      <Rect
        x={66}
        y={50}
        width={86}
        height={160}
        rx={18}
        fill={dark ? c.surface2 : c.surface}
        stroke={c.accentBorder}
        strokeWidth={1.5}
      />
      <Rect x={80} y={66} width={58} height={44} rx={8} fill={c.surface3} />
      <Circle cx={109} cy={84} r={7} fill={c.accentBorder} />
      <Path d="M96 104a13 11 0 0 1 26 0z" fill={c.accentBorder} />
      <Path
        d="M92 124h34M92 132h34M92 140h34"
        stroke={c.borderStrong}
        strokeWidth={2}
        strokeLinecap="round"
      />
      <Circle cx={109} cy={176} r={17} fill={c.accentSoft} stroke={c.accentBorder} strokeWidth={1.5} />
      <Path d="M103 184v-11a6 6 0 0 1 12 0v11z" fill={c.accent} />

      <Rect x={218} y={88} width={84} height={84} rx={24} fill={c.accent} />
      <Circle cx={260} cy={130} r={19} fill="none" stroke={c.onAccent} strokeWidth={3.5} />
      <Circle cx={260} cy={130} r={6} fill={c.onAccent} />
      <Path d="M316 112a26 26 0 0 1 0 36" {...line} strokeOpacity={0.55} />
      <Path d="M329 99a44 44 0 0 1 0 62" {...line} strokeOpacity={0.25} />
    </Svg>
  )
}
