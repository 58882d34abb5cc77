import type { ReactNode } from 'react'
import { Pressable, type PressableProps, View, type ViewProps } from 'react-native'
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

export function Row({ leading, trailing, children, style, ...pressable }: RowProps) {
  const flexDirection = useRowDir()
  return (
    <Pressable
      {...pressable}
      style={state => [
        { flexDirection, alignItems: 'center', gap: space.md, paddingVertical: space.md },
        state.pressed && pressable.onPress != null && { opacity: 0.7 },
        typeof style === 'function' ? style(state) : style,
      ]}
    >
      {leading}
      <View style={{ flex: 1 }}>{children}</View>
      {trailing}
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
