import type { ReactNode } from 'react'
import { View } from 'react-native'
import { facts } from '@/platform'
import { PressableScale, type PressableScaleProps } from './pressable-scale'
import { liquidPill, radius, useTheme } from './theme'

interface GlassCircleButtonProps extends PressableScaleProps {
  /** A dot that says "something new". */
  badge?: boolean
  children: ReactNode
}

/** The phone's own end of a line, whatever the language of the app. */
const BADGE_SIDE = facts.layoutIsRtl ? 'left' : 'right'

export function GlassCircleButton({ badge = false, style, children, ...pressable }: GlassCircleButtonProps) {
  const theme = useTheme()
  const { c, g } = theme
  return (
    <PressableScale
      role="button"
      hitSlop={8}
      {...pressable}
      style={[
        liquidPill(theme),
        {
          width: 44,
          height: 44,
          alignItems: 'center',
          justifyContent: 'center',
          backgroundColor: g.btn,
          borderWidth: 1,
          borderColor: g.rim,
        },
        style,
      ]}
    >
      {children}
      {badge && (
        <View
          style={{
            position: 'absolute',
            top: 8,
            [BADGE_SIDE]: 9,
            width: 10,
            height: 10,
            borderRadius: radius.full,
            backgroundColor: c.accent,
            borderWidth: 2,
            borderColor: c.surface,
            pointerEvents: 'none',
          }}
        />
      )}
    </PressableScale>
  )
}
