import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Circle, G, Path, Rect } from 'react-native-svg'
import { inDigits } from '@/i18n/digits'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { AppText } from '@/ui/app-text'
import { glassSurface, radius, space, useTheme } from '@/ui/theme'

/** Wire the hub, add it in the app, open the door. */
export function StepPictures() {
  const steps = [<WiredHub key="wire" />, <AppWithHub key="add" />, <OpenDoor key="open" />]
  return (
    <View style={[styles.row, { flexDirection: useRowDir() }]} aria-hidden>
      {steps.map((picture, at) => (
        <Step key={picture.key} number={at + 1}>
          {picture}
        </Step>
      ))}
    </View>
  )
}

function Step({ number, children }: { number: number; children: ReactNode }) {
  const theme = useTheme()
  const { lang, isRTL } = useT()
  return (
    <View style={[glassSurface(theme, radius.card), styles.step]}>
      <Svg viewBox="0 0 82 100" width="100%" height="100%">
        {children}
      </Svg>
      <AppText
        variant="caption"
        weight="bold"
        allowFontScaling={false}
        color={theme.c.textFaint}
        style={[styles.digit, isRTL ? { right: space.md } : { left: space.md }]}
      >
        {inDigits(number, lang)}
      </AppText>
    </View>
  )
}

function WiredHub() {
  const { c } = useTheme()
  return (
    <>
      <G fill="none" stroke={c.accent} strokeWidth={3} strokeLinecap="round">
        <Path d="M35 58v10a8 8 0 0 1-8 8H14" />
        <Path d="M47 58v16a12 12 0 0 1-12 12H14" strokeOpacity={0.35} />
      </G>
      <Rect x={20} y={18} width={42} height={42} rx={13} fill={c.accent} />
      <Circle cx={41} cy={39} r={9.5} fill="none" stroke={c.onAccent} strokeWidth={2.2} />
      <Circle cx={41} cy={39} r={3.2} fill={c.onAccent} />
    </>
  )
}

function AppWithHub() {
  const { c } = useTheme()
  return (
    <>
      <Rect
        x={22}
        y={14}
        width={38}
        height={72}
        rx={9}
        fill={c.surface3}
        stroke={c.borderStrong}
        strokeWidth={1.5}
      />
      <Rect x={30} y={32} width={22} height={22} rx={7} fill={c.accent} />
      <G strokeLinecap="round">
        <Path d="M41 38v10M36 43h10" stroke={c.onAccent} strokeWidth={2.5} />
        <Path d="M32 64h18M35 71h12" stroke={c.accentBorder} strokeWidth={3} />
      </G>
    </>
  )
}

function OpenDoor() {
  const { c } = useTheme()
  return (
    <>
      <Path d="M21 80V40a20 20 0 0 1 40 0v40z" fill={c.warm} fillOpacity={0.4} />
      <Path d="M21 80V40c0-12 8-19 18-14 4 2 6 6 6 12v50z" fill={c.accent} />
      <Circle cx={39} cy={58} r={2.4} fill={c.onAccent} />
      <Path d="M10 80h10M62 80h10" stroke={c.borderStrong} strokeWidth={1.5} strokeLinecap="round" />
    </>
  )
}

const styles = StyleSheet.create({
  row: { gap: 10 },
  step: { flex: 1, aspectRatio: 0.82 },
  digit: { position: 'absolute', top: space.sm },
})
