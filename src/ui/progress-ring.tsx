import { type ReactNode, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSharedValue, withTiming } from 'react-native-reanimated'
import { clamp } from '@/lib/clamp'
import { EASE_OUT } from './motion'
import { RingArc } from './ring-arc'
import { useTheme } from './theme'

interface ProgressRingProps {
  /** 0 to 1. */
  progress: number
  size?: number
  stroke?: number
  tint?: string
  children?: ReactNode
}

export function ProgressRing({ progress, size = 172, stroke = 8, tint, children }: ProgressRingProps) {
  const { dark, c } = useTheme()
  const part = clamp(progress, 0, 1)
  const fraction = useSharedValue(0)
  useEffect(() => fraction.set(withTiming(part, { duration: 300, easing: EASE_OUT })), [part, fraction])
  return (
    <View
      role="progressbar"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(part * 100)}
      style={{ width: size, height: size, alignItems: 'center', justifyContent: 'center' }}
    >
      <View
        style={[
          StyleSheet.absoluteFill,
          {
            borderRadius: size / 2,
            borderWidth: stroke,
            borderColor: dark ? 'rgba(255,255,255,0.10)' : 'rgba(16,32,64,0.08)',
          },
        ]}
      />
      <View style={StyleSheet.absoluteFill}>
        <RingArc size={size} stroke={stroke} color={tint ?? c.accent} fraction={fraction} />
      </View>
      {children}
    </View>
  )
}
