import { BlurView } from 'expo-blur'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useReduceTransparency } from '../motion'
import { type GlassIntensity, type Theme, useTheme } from '../theme'
import { useBlurTarget } from './blur-target'
import { GLASS_BACKDROP_IMPL } from './glass-backend'
import { useLevel3 } from './glass-level'
import { LiquidGlassLayer } from './liquid-glass-layer'

export { useReduceTransparency } from '../motion'
export { GLASS_BACKDROP_IMPL, type GlassBackend, resolveGlassImpl } from './glass-backend'

/** Radius of the browser's own backdrop filter. */
export const BLUR_PX: Record<GlassIntensity, number> = { card: 16, bar: 32, sheet: 32 }

/** Whether a surface that stands here can show what lies behind it. */
export function useGlassBackdrop(): boolean {
  const reduced = useReduceTransparency()
  const target = useBlurTarget()
  return !reduced && GLASS_BACKDROP_IMPL !== 'none' && (GLASS_BACKDROP_IMPL !== 'blur' || target !== null)
}

/** The fill of a glass surface: the less shows through, the denser it is. */
export function useGlassFill({ c, g }: Theme, kind: 'bar' | 'card'): string {
  const live = useGlassBackdrop()
  if (useReduceTransparency()) return c.surface
  return live ? 'transparent' : g[kind]
}

interface GlassBackdropProps {
  radius?: number
  intensity?: GlassIntensity
  /** Of the tint over the blur; its corners are those of the whole backdrop. */
  style?: StyleProp<ViewStyle>
  level3?: boolean
}

/** The first child of a glass surface: blurs what lies behind it, or draws nothing where that can't be. */
export function GlassBackdrop({ radius = 0, intensity = 'card', style, level3 = false }: GlassBackdropProps) {
  const { dark, g, blur } = useTheme()
  const target = useBlurTarget()
  const live = useGlassBackdrop()
  const liquid = useLevel3(level3)
  if (!live) return null

  const corners = cornersOf(StyleSheet.flatten(style) ?? {}, radius)
  const layer = [StyleSheet.absoluteFill, corners]
  const strength = blur[intensity]
  return (
    <View style={[layer, styles.clip, GLASS_BACKDROP_IMPL === 'css' && styles.behind]}>
      {GLASS_BACKDROP_IMPL === 'css' ? (
        <View style={[layer, { backdropFilter: `blur(${BLUR_PX[intensity]}px)` } as ViewStyle]} />
      ) : liquid && target ? (
        <LiquidGlassLayer
          target={target}
          radius={typeof corners.borderRadius === 'number' ? corners.borderRadius : radius}
          intensity={strength}
          dark={dark}
          topOnly={intensity === 'sheet'}
        />
      ) : (
        <BlurView
          intensity={strength}
          tint={dark ? 'systemUltraThinMaterialDark' : 'default'}
          blurTarget={target ?? undefined}
          blurMethod={target ? 'dimezisBlurView' : 'none'}
          style={layer}
        />
      )}
      <View
        style={[
          StyleSheet.absoluteFill,
          { backgroundColor: intensity === 'card' ? g.cardBlur : g.barBlur },
          style,
        ]}
      />
    </View>
  )
}

const CORNERS = [
  'borderTopLeftRadius',
  'borderTopRightRadius',
  'borderBottomLeftRadius',
  'borderBottomRightRadius',
] as const

const cornersOf = (style: ViewStyle, radius: number): ViewStyle => ({
  borderRadius: style.borderRadius ?? radius,
  ...Object.fromEntries(CORNERS.filter(key => style[key] !== undefined).map(key => [key, style[key]])),
})

const styles = StyleSheet.create({
  clip: { overflow: 'hidden', pointerEvents: 'none' },
  behind: { zIndex: -1 },
})
