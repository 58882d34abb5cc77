import type { ReactNode } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import Svg, { Circle } from 'react-native-svg'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { clamp } from '@/lib/clamp'
import { AppText } from '@/ui/app-text'
import { LockGlyph } from '@/ui/glyphs'
import { Icon, type IconName } from '@/ui/icon'
import { glassSurface, useTheme } from '@/ui/theme'

/** Height of the drawing in its own units. */
const UNITS = 320
/** Width to height; the Persian picture is a little wider. */
const ASPECT = { en: 552 / 995, fa: 561 / 995 }

/** The app's own first page in small, in the language of the app. */
export function PhonePicture() {
  const theme = useTheme()
  const { c } = theme
  const { t, lang, isRTL } = useT()
  const row = useRowDir()
  const height = clamp(0.44 * useWindowDimensions().height, 260, 420)
  const u = height / UNITS

  const text = (size: number, words: string, { strong = false, center = false } = {}) => (
    <AppText
      weight={strong ? 'bold' : 'regular'}
      color={strong ? c.text : c.textDim}
      center={center}
      numberOfLines={1}
      allowFontScaling={false}
      style={{ fontSize: size * u, lineHeight: size * 1.6 * u }}
    >
      {words}
    </AppText>
  )
  const card = (corner: number, children: ReactNode) => (
    <View style={[glassSurface(theme, corner * u), { flex: 1, padding: 9 * u, backgroundColor: c.surface }]}>
      {children}
    </View>
  )
  const door = (icon: IconName, name: string) =>
    card(
      13,
      <>
        <Icon name={icon} size={15 * u} color={c.accent} style={{ textAlign: isRTL ? 'right' : 'left' }} />
        {text(9, name, { strong: true })}
        {text(7.5, t('status.online'))}
      </>,
    )

  return (
    <View
      aria-hidden
      style={[
        styles.phone,
        {
          height,
          width: height * ASPECT[lang],
          borderRadius: 28 * u,
          borderWidth: 4 * u,
          borderColor: c.surface3,
          backgroundColor: c.surface2,
          padding: 10 * u,
          gap: 8 * u,
        },
      ]}
    >
      <View style={[styles.line, { flexDirection: row, paddingHorizontal: 4 * u, paddingTop: 6 * u }]}>
        {text(14, t('tab.home'), { strong: true })}
        <View style={{ width: 18 * u, height: 18 * u, borderRadius: 9 * u, backgroundColor: c.accentSoft }} />
      </View>
      <View style={{ flex: 2.4 }}>
        {card(
          18,
          <View style={styles.dial}>
            <HoldRing size={92 * u} />
            {text(11, t('endpoint.kind.entrance'), { strong: true, center: true })}
            {text(8, t('home.holdHint'), { center: true })}
          </View>,
        )}
      </View>
      <View style={{ flex: 1, flexDirection: row, gap: 8 * u }}>
        {door('car-outline', t('endpoint.kind.parking'))}
        {door('storefront-outline', t('place.shop'))}
      </View>
    </View>
  )
}

/** A hold that has run for two thirds of its time. */
function HoldRing({ size }: { size: number }) {
  const { c } = useTheme()
  const ring = { cx: 50, cy: 50, r: 45, strokeWidth: 6, fill: 'none' }
  const length = 2 * Math.PI * ring.r
  return (
    <View style={[styles.ring, { width: size, height: size }]}>
      <Svg viewBox="0 0 100 100" style={StyleSheet.absoluteFill}>
        <Circle {...ring} stroke={c.accentSoft} />
        <Circle
          {...ring}
          stroke={c.accent}
          strokeLinecap="round"
          strokeDasharray={[(length * 2) / 3, length]}
          transform="rotate(-90 50 50)"
        />
        <Circle cx={50} cy={50} r={33} fill={c.accent} />
      </Svg>
      <View>
        <LockGlyph size={size * 0.3} color={c.onAccent} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  phone: { alignSelf: 'center', overflow: 'hidden' },
  line: { alignItems: 'center', justifyContent: 'space-between' },
  dial: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  ring: { alignItems: 'center', justifyContent: 'center' },
})
