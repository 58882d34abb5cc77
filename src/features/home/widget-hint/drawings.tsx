import type { ReactNode } from 'react'
import { StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { useT } from '@/i18n/lookup'
import { DoorGlyph } from '@/ui/glyphs'
import { isTextLarge } from '@/ui/large-text'
import { fontFamily, useTheme } from '@/ui/theme'
import type { Widget } from './widgets'

/** A phone's home screen with a door on it. */
export function PhoneDrawing() {
  const { c, g } = useTheme()
  const { t } = useT()
  const flexDirection = useRowDir()
  // Large letters need its place.
  if (isTextLarge()) return null
  return (
    <View aria-hidden style={[styles.phone, { backgroundColor: g.well, borderColor: c.borderStrong }]}>
      <View style={[styles.widget, { flexDirection, backgroundColor: c.surface }]}>
        <DoorGlyph size={10} color={c.accent} />
        <TinyText color={c.text} style={styles.grow} text={`${t('brand')} · ${t('widgetHint.miniDoor')}`} />
        <View style={[styles.open, { backgroundColor: c.accent }]}>
          <TinyText color={c.onAccent} text={t('widgetHint.miniOpen')} />
        </View>
      </View>
      {[1, 2].map(row => (
        <View key={row} style={styles.icons}>
          {[1, 2, 3, 4].map(icon => (
            <View key={icon} style={[styles.icon, { backgroundColor: c.border }]} />
          ))}
        </View>
      ))}
    </View>
  )
}

interface TinyTextProps {
  color: string
  style?: ViewStyle
  text: string
}

/** Part of a drawing: it doesn't grow with the person's text size. */
function TinyText({ color, style, text }: TinyTextProps) {
  const { lang } = useT()
  const face = lang === 'fa' ? fontFamily.faBold : fontFamily.bodyBold
  return (
    <Text
      allowFontScaling={false}
      numberOfLines={1}
      style={[styles.tiny, { color, fontFamily: face }, style]}
    >
      {text}
    </Text>
  )
}

const CELL = 13
const GAP = 3
const span = (cells: number) => cells * (CELL + GAP) - GAP

/** A widget in the size that it takes among the app icons. */
export function WidgetDrawing({ widget: { kind, columns, rows } }: { widget: Widget }) {
  const { c } = useTheme()
  const button = <View style={[styles.button, { backgroundColor: c.accent }]} />
  const square = <View style={[styles.square, { backgroundColor: c.accent }]} />
  const bar = <View style={[styles.bar, { backgroundColor: c.textFaint }]} />
  const door = (
    <View style={styles.stack}>
      {button}
      {bar}
    </View>
  )
  const pictures: Record<Widget['kind'], ReactNode> = {
    dial: button,
    tile: door,
    pair: (
      <View style={styles.line}>
        {door}
        {door}
      </View>
    ),
    house: (
      <View style={styles.stack}>
        <View style={styles.line}>
          {square}
          {square}
          {square}
        </View>
        {bar}
        {bar}
      </View>
    ),
  }
  return (
    <View
      aria-hidden
      style={[
        styles.outline,
        {
          width: span(columns),
          height: span(rows),
          borderRadius: kind === 'dial' ? CELL : 5,
          backgroundColor: c.accentSoft,
          borderColor: c.accentBorder,
        },
      ]}
    >
      {pictures[kind]}
    </View>
  )
}

const styles = StyleSheet.create({
  phone: { width: 122, padding: 7, gap: 8, borderWidth: 1, borderRadius: 14 },
  widget: { padding: 4, gap: 3, borderRadius: 7, alignItems: 'center' },
  grow: { flex: 1 },
  open: { paddingHorizontal: 4, paddingVertical: 2, borderRadius: 6 },
  tiny: { fontSize: 7, lineHeight: 11 },
  icons: { flexDirection: 'row', justifyContent: 'space-between' },
  icon: { width: 18, height: 18, borderRadius: 5 },
  outline: { alignItems: 'center', justifyContent: 'center', borderWidth: 1 },
  line: { flexDirection: 'row', gap: 5 },
  stack: { alignSelf: 'stretch', alignItems: 'center', gap: 3 },
  button: { width: 9, height: 9, borderRadius: 5 },
  square: { width: 11, height: 11, borderRadius: 3 },
  bar: { width: 18, height: 3, borderRadius: 2 },
})
