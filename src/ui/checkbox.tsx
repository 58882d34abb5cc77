import type { ReactNode } from 'react'
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { Icon } from './icon'
import { pressedBySpace } from './space-key'
import { radius, space, useTheme } from './theme'

interface CheckboxProps {
  checked: boolean
  onChange(checked: boolean): void
  'aria-label'?: string
  style?: StyleProp<ViewStyle>
  /** What is agreed to. */
  children: ReactNode
}

export function Checkbox({ checked, onChange, style, children, ...label }: CheckboxProps) {
  const { c } = useTheme()
  const press = () => onChange(!checked)
  return (
    <Pressable
      {...label}
      {...pressedBySpace(press)}
      role="checkbox"
      aria-checked={checked}
      hitSlop={8}
      onPress={press}
      style={[styles.row, { flexDirection: useRowDir() }, style]}
    >
      <View
        style={[
          styles.box,
          { borderColor: c.textDim },
          checked && { borderColor: c.accent, backgroundColor: c.accent },
        ]}
      >
        {checked && <Icon name="checkmark" size={14} color={c.onAccent} />}
      </View>
      <View style={styles.text}>{children}</View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { alignItems: 'center', gap: space.sm },
  box: {
    width: 22,
    height: 22,
    borderRadius: radius.xs,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { flex: 1 },
})
