import { Image } from 'expo-image'
import Svg, { Circle, Path, Rect } from 'react-native-svg'
import type { ReceiverProfile } from '@/model/doors/parking-receivers'
import { useTheme } from '@/ui/theme'

/** The receiver of a profile, fitted whole into a box of 4:3. */
export function ReceiverDrawing({ profile, label }: { profile?: ReceiverProfile; label?: string }) {
  if (!profile?.image) return <BuiltInReceiver label={label} />
  return (
    <Image
      source={{ uri: profile.image }}
      contentFit="contain"
      accessibilityLabel={label}
      style={{ width: '100%', height: '100%' }}
    />
  )
}

/** A small box beside the gate's motor, open: cable, aerial, and the board with its learn button and light. */
function BuiltInReceiver({ label }: { label?: string }) {
  const { dark, c } = useTheme()
  const part = { fill: c.surface3, stroke: c.borderStrong, strokeWidth: 1.5 }
  const wire = { fill: 'none', strokeWidth: 4, strokeLinecap: 'round' } as const
  return (
    <Svg viewBox="0 0 400 300" width="100%" height="100%" role="img" aria-label={label} aria-hidden={!label}>
      <Path d="M96 252v30M116 252v48M136 252v38" stroke={c.warm} {...wire} />
      <Path d="M156 252v48" stroke={c.textFaint} {...wire} />
      <Path d="M318 60c26-4 34-22 30-44" stroke={c.text} {...wire} strokeWidth={3} />

      <Rect
        x={62}
        y={36}
        width={276}
        height={220}
        rx={20}
        fill={dark ? c.surface2 : c.surface}
        stroke={c.accentBorder}
        strokeWidth={2}
      />
      <Circle cx={80} cy={54} r={5} {...part} />
      <Circle cx={320} cy={54} r={5} {...part} />
      <Circle cx={320} cy={238} r={5} {...part} />

      <Rect x={82} y={70} width={236} height={156} rx={8} fill={c.accentSoft} stroke={c.accentBorder} />
      <Path
        d="M154 108h32v28h40M154 122h22v62h26M232 92h48v52M262 206h-32"
        fill="none"
        stroke={c.accentBorder}
        strokeWidth={2}
      />
      <Rect x={98} y={84} width={56} height={54} rx={5} fill={c.accent} fillOpacity={0.75} />
      <Rect x={198} y={82} width={34} height={22} rx={3} {...part} />
      <Rect x={258} y={112} width={40} height={40} rx={4} {...part} />
      <Path
        d="M252 120h6M252 132h6M252 144h6M298 120h6M298 132h6M298 144h6"
        stroke={c.textFaint}
        strokeWidth={2}
      />

      <Rect x={84} y={206} width={84} height={40} rx={4} fill={c.ok} fillOpacity={0.8} />
      <Path
        d="M96 226h0M116 226h0M136 226h0M156 226h0"
        stroke={c.onAccent}
        strokeWidth={9}
        strokeLinecap="round"
      />

      <Rect x={205.2} y={193.6} width={28} height={28} rx={4} {...part} />
      <Circle cx={219.2} cy={207.6} r={8.5} fill={c.danger} />
      <Circle cx={272} cy={207.6} r={7} fill={c.surface} stroke={c.textFaint} strokeWidth={2} />
    </Svg>
  )
}
