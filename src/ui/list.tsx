import type { ReactNode } from 'react'
import {
  Pressable,
  type PressableProps,
  type PressableStateCallbackType,
  StyleSheet,
  View,
  type ViewProps,
} from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { AppText } from './app-text'
import { Dot } from './badges'
import { useMirroredRow } from './mirrored-row'
import { glassSurface, radius, space, useTheme } from './theme'

/** A padded glass panel. */
export function Card({ style, ...view }: ViewProps) {
  return <View {...view} style={[{ padding: space.lg }, glassSurface(useTheme(), radius.card), style]} />
}

interface RowProps extends Omit<PressableProps, 'children'> {
  leading?: ReactNode
  trailing?: ReactNode
  children?: ReactNode
}

/** A button with an action; without one just a row, in which a screen reader finds the control at its end. */
export function Row({ leading, trailing, children, style, ...pressable }: RowProps) {
  const { rowStyle, inRow } = useMirroredRow()
  const content = inRow(
    <>
      {leading}
      <View style={styles.middle}>{children}</View>
      {trailing}
    </>,
  )
  const styleOf = (state: PressableStateCallbackType) => (typeof style === 'function' ? style(state) : style)
  if (!pressable.onPress && !pressable.onLongPress)
    return (
      <View collapsable={false} style={rowStyle([styles.row, styleOf({ pressed: false, hovered: false })])}>
        {content}
      </View>
    )
  return (
    <Pressable
      role="button"
      {...pressable}
      style={state =>
        rowStyle([styles.row, state.pressed && pressable.onPress != null && styles.pressed, styleOf(state)])
      }
    >
      {content}
    </Pressable>
  )
}

export function StatusDot({ color, label }: { color: string; label?: string }) {
  const { c } = useTheme()
  return (
    <View style={{ flexDirection: useRowDir(), alignItems: 'center' }}>
      <Dot size={8} color={color} />
      {label !== undefined && (
        <AppText variant="caption" color={c.textDim} style={{ flexShrink: 1, marginHorizontal: space.sm }}>
          {label}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { alignItems: 'center', gap: space.md, paddingVertical: space.md },
  middle: { flex: 1 },
  pressed: { opacity: 0.7 },
})
