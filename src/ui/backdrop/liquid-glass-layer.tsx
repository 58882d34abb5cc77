import { useEffect, useState } from 'react'
import { findNodeHandle, PixelRatio, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import type { BlurTarget } from './blur-target'
import { markLevel3Broken } from './glass-level'
import { getLiquidGlassView } from './liquid-glass-native'

const LiquidGlass = getLiquidGlassView()

interface LiquidGlassLayerProps {
  target: BlurTarget
  radius: number
  /** 0 to 100. */
  intensity: number
  dark: boolean
  topOnly: boolean
  bend?: number
  rim?: number
  style?: StyleProp<ViewStyle>
}

/** Glass that also bends what lies behind it, drawn by the app's native part. */
export function LiquidGlassLayer({
  target,
  radius,
  intensity,
  dark,
  topOnly,
  bend = 10,
  rim = 0.5,
  style,
}: LiquidGlassLayerProps) {
  const [targetId, setTargetId] = useState<number>()
  useEffect(() => {
    if (LiquidGlass) setTargetId((target.current && findNodeHandle(target.current)) ?? undefined)
  }, [target])
  if (!LiquidGlass) return null

  const alpha = ((dark ? 0.55 : 0.44) * intensity) / 100
  return (
    <>
      <LiquidGlass
        blurTargetId={targetId}
        cornerRadius={radius}
        blurRadius={intensity / 4 / PixelRatio.get()}
        bend={bend}
        rim={rim}
        lightX={-0.6}
        lightY={-0.8}
        topOnly={topOnly}
        onUnavailable={markLevel3Broken}
        style={[StyleSheet.absoluteFill, style]}
      />
      <View
        style={[
          styles.tint,
          { backgroundColor: `rgba(${dark ? '37,37,37' : '255,255,255'},${alpha.toFixed(3)})` },
        ]}
      />
    </>
  )
}

const styles = StyleSheet.create({ tint: { ...StyleSheet.absoluteFill, pointerEvents: 'none' } })
