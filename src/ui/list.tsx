import type { ReactNode } from 'react'
import {
  Pressable,
  type PressableProps,
  type PressableStateCallbackType,
  View,
  type ViewProps,
} from 'react-native'
import { useRowDir } from '@/i18n/i18n'
import { AppText } from './app-text'
import { Dot } from './badges'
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
  const flexDirection = useRowDir()
  const row = { flexDirection, alignItems: 'center', gap: space.md, paddingVertical: space.md } as const
  const content = (
    <>
      {leading}
      <View style={{ flex: 1 }}>{children}</View>
      {trailing}
    </>
  )
  const styleOf = (state: PressableStateCallbackType) => (typeof style === 'function' ? style(state) : style)
  if (!pressable.onPress && !pressable.onLongPress)
    return <View style={[row, styleOf({ pressed: false, hovered: false })]}>{content}</View>
  return (
    <Pressable
      role="button"
      {...pressable}
      style={state => [row, state.pressed && pressable.onPress != null && { opacity: 0.7 }, styleOf(state)]}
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
