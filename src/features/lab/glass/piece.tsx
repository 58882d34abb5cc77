import { BlurView } from 'expo-blur'
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useBlurTarget } from '@/ui/backdrop/blur-target'
import { LiquidGlassLayer } from '@/ui/backdrop/liquid-glass-layer'
import { getLiquidGlassView } from '@/ui/backdrop/liquid-glass-native'
import { type GlassVariant, ofSheet } from './variants'

interface PieceProps {
  v: GlassVariant
  radius: number
  style: StyleProp<ViewStyle>
  /** Rounded at its top only. */
  sheet?: boolean
  children: ReactNode
}

/** One surface of glass: what it does to the backdrop, its fill and its rim. */
export function Piece({ v, radius, style, sheet = false, children }: PieceProps) {
  const target = useBlurTarget()
  const { blur, fill } = sheet ? ofSheet(v) : v
  const { dark = false } = v
  const corners = sheet
    ? { borderTopLeftRadius: radius, borderTopRightRadius: radius }
    : { borderRadius: radius }
  const rim = sheet ? { borderTopWidth: 1 } : { borderWidth: 1 }
  return (
    <View style={[style, corners, styles.clip]}>
      <View style={styles.layer}>
        {target &&
          (v.lvl === 3 && getLiquidGlassView() ? (
            <LiquidGlassLayer
              target={target}
              radius={radius}
              intensity={blur}
              bend={v.bend}
              rim={v.rim}
              dark={dark}
              topOnly={sheet}
            />
          ) : (
            <BlurView
              intensity={blur}
              tint={dark ? 'systemUltraThinMaterialDark' : 'default'}
              blurTarget={target}
              blurMethod="dimezisBlurView"
              // A browser doesn't cut it to the corners around it.
              style={[StyleSheet.absoluteFill, corners, styles.clip]}
            />
          ))}
        <View style={[StyleSheet.absoluteFill, { backgroundColor: fill }]} />
        <View
          style={[
            StyleSheet.absoluteFill,
            corners,
            rim,
            { borderColor: `rgba(255,255,255,${dark ? 0.18 : 0.5})` },
          ]}
        />
      </View>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  clip: { overflow: 'hidden' },
  layer: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
})
