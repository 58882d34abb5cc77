import { useId } from 'react'
import Svg, { Circle, Defs, G, LinearGradient, Mask, Path, Rect, Stop } from 'react-native-svg'
import { scale } from '@/ui/screen-scale'
import { useTheme } from '@/ui/theme'

/** Above a card that lies over its lower edge, only the upper part shows, and fades away under the glass. */
const CROPPED = { height: 150, underCard: 24 }

/** A home with somebody in, as wide as the page. */
export function HousePicture({ cropped = false }: { cropped?: boolean }) {
  const { dark, c } = useTheme()
  const id = useId()
  const pane = { fill: c.accentSoft, stroke: c.accentBorder, strokeWidth: 1.5 }
  return (
    <Svg
      viewBox={`0 0 390 ${cropped ? CROPPED.height : 260}`}
      width="100%"
      height={cropped ? scale(CROPPED.height) : undefined}
      style={!cropped && { aspectRatio: 1.5 }}
      aria-hidden
    >
      <Defs>
        <LinearGradient id={`${id}fade`} x1={0} y1={0} x2={0} y2={1}>
          <Stop offset={1 - CROPPED.underCard / CROPPED.height} stopColor="#fff" />
          <Stop offset={1} stopColor="#fff" stopOpacity={0} />
        </LinearGradient>
        <Mask id={`${id}mask`}>
          <Rect width={390} height={CROPPED.height} fill={`url(#${id}fade)`} />
        </Mask>
      </Defs>
      <G mask={cropped ? `url(#${id}mask)` : undefined}>
        <Circle cx={322} cy={44} r={15} fill={c.accentSoft} />
        <G fill={c.accentSoft}>
          <Path d="M24 240V118a23 23 0 0 1 46 0v122z" />
          <Path d="M60 240v-66a17 17 0 0 1 34 0v66z" />
          <Path d="M348 240v-92a13 13 0 0 1 26 0v92z" />
        </G>

        <Path d="M270 240V136h70a8 8 0 0 1 8 8v96z" fill={c.surface3} />
        <Path d="M288 240v-60a6 6 0 0 1 6-6h36a6 6 0 0 1 6 6v60z" fill={c.surface} />
        <Path d="M288 190h48M288 206h48M288 222h48" stroke={c.accentBorder} strokeWidth={1.5} />

        <Path d="M106 240V92l86-66 86 66v148z" fill={dark ? c.surface2 : c.surface} />
        <Path
          d="M90 104l102-78 102 78"
          fill="none"
          stroke={c.accent}
          strokeWidth={7}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
        <Circle cx={192} cy={82} r={12} {...pane} />
        <Path d="M120 196v-32a11 11 0 0 1 22 0v32z" fill={c.warm} fillOpacity={0.5} />
        <Path d="M242 196v-32a11 11 0 0 1 22 0v32z" {...pane} />

        <G fill="none" stroke={c.accent} strokeWidth={1.5}>
          <Path d="M162 240v-67a30 30 0 0 1 60 0v67" strokeOpacity={0.32} />
          <Path d="M153 240v-67a39 39 0 0 1 78 0v67" strokeOpacity={0.14} />
        </G>
        <Path d="M171 240v-67a21 21 0 0 1 42 0v67z" fill={c.accent} />
        <Circle cx={203} cy={206} r={3} fill={c.onAccent} />

        <Path d="M12 240h366" stroke={c.borderStrong} strokeWidth={1.5} strokeLinecap="round" />
      </G>
    </Svg>
  )
}
