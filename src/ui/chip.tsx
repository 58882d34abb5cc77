import type { ReactNode } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { useRowDir } from '@/i18n/direction'
import { AppText } from './app-text'
import { chosen } from './chosen'
import { PressableScale } from './pressable-scale'
import { liquidPill, radius, useTheme } from './theme'

interface ChipProps {
  label: string
  /** Given for one of several to choose from. */
  active?: boolean
  /** Looks like a chosen one, but leads on. */
  isAction?: boolean
  /** Without it the chip is only a label. */
  onPress?(): void
  disabled?: boolean
  /** Colour of the label while active. */
  tint?: string
  size?: 'md' | 'sm'
  icon?: ReactNode
  /** For a row that is itself mirrored: turns the label back. */
  flip?: boolean
  accessibilityLabel?: string
  style?: StyleProp<ViewStyle>
}

const SIZES = {
  md: { minHeight: 34, paddingHorizontal: 14, fontSize: 12.5 },
  sm: { minHeight: 28, paddingHorizontal: 10, fontSize: 12 },
}

export function Chip({
  label,
  active,
  isAction = false,
  onPress,
  disabled = false,
  tint,
  size = 'md',
  icon,
  flip = false,
  accessibilityLabel,
  style,
}: ChipProps) {
  const theme = useTheme()
  const { c, g } = theme
  const isLit = active || isAction
  const flexDirection = useRowDir()
  const { fontSize, ...shape } = SIZES[size]
  const reach = (44 - shape.minHeight) / 2
  const look = [
    shape,
    {
      flexDirection: flip ? 'row' : flexDirection,
      alignItems: 'center',
      justifyContent: 'center',
      gap: 6,
      borderRadius: radius.full,
      backgroundColor: g.btn,
      borderWidth: 1,
      borderColor: g.border,
      borderTopColor: g.spec,
    },
    disabled && { opacity: 0.5 },
    isLit && { ...liquidPill(theme), borderWidth: 0 },
    style,
  ] satisfies StyleProp<ViewStyle>
  const content = (
    <>
      {icon}
      <AppText
        variant="caption"
        weight={isLit ? 'bold' : 'semi'}
        color={isLit ? (tint ?? g.hiTint) : c.textDim}
        numberOfLines={1}
        style={[{ flexShrink: 1, fontSize }, flip && { transform: [{ scaleX: -1 }] }]}
      >
        {label}
      </AppText>
    </>
  )
  if (!onPress) return <View style={look}>{content}</View>
  return (
    <PressableScale
      onPress={onPress}
      disabled={disabled}
      hitSlop={{ top: reach, bottom: reach, left: 4, right: 4 }}
      role="button"
      aria-label={accessibilityLabel}
      {...chosen(active)}
      aria-disabled={disabled}
      style={look}
    >
      {content}
    </PressableScale>
  )
}
