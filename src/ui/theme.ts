import { useColorScheme, type ViewStyle } from 'react-native'
import { useSettings } from '@/settings/settings-store'
import {
  type ColourSet,
  colors,
  darkColors,
  type GlassPalette,
  glassDark,
  glassLight,
  okCtl,
} from './palette'

export { colors } from './palette'
export { radius, SQUARE_BOTTOM } from './radius-tokens'

export type GlassIntensity = 'card' | 'bar' | 'sheet'

export interface Theme {
  dark: boolean
  c: ColourSet
  g: GlassPalette
  okCtl: string
  /** How strongly each kind of glass blurs what lies behind it, 0 to 100. */
  blur: Record<GlassIntensity, number>
}

const blur = { card: 29, bar: 45, sheet: 42 }

export const lightTheme: Theme = { dark: false, c: colors, g: glassLight, okCtl: okCtl.light, blur }
export const darkTheme: Theme = { dark: true, c: darkColors, g: glassDark, okCtl: okCtl.dark, blur }

export function useTheme(): Theme {
  const mode = useSettings(settings => settings.themeMode)
  const scheme = useColorScheme()
  return mode === 'dark' || (mode === 'auto' && scheme === 'dark') ? darkTheme : lightTheme
}

export const space = { xs: 4, sm: 8, md: 12, lg: 16, xl: 24, xxl: 32, xxxl: 48 }

export const tabBar = { height: 64 }

export const type = {
  hero: { fontSize: 34, lineHeight: 40 },
  title: { fontSize: 26, lineHeight: 32 },
  heading: { fontSize: 20, lineHeight: 26 },
  body: { fontSize: 16, lineHeight: 22 },
  label: { fontSize: 14, lineHeight: 19 },
  caption: { fontSize: 12, lineHeight: 16 },
}

/** Each weight is a face of its own: beside a bold `fontWeight` the phone would take a font of its own instead. */
export const fontFamily = {
  display: 'Sora_700Bold',
  displayHeavy: 'Sora_800ExtraBold',
  body: 'Manrope_500Medium',
  bodySemi: 'Manrope_600SemiBold',
  bodyBold: 'Manrope_700Bold',
  faBody: 'Vazirmatn_500Medium',
  faSemi: 'Vazirmatn_600SemiBold',
  faBold: 'Vazirmatn_700Bold',
  faExtraBold: 'Vazirmatn_800ExtraBold',
} satisfies Record<string, keyof typeof import('./text-faces.web')>

export const motion = {
  fast: 160,
  base: 240,
  slow: 420,
  spring: { damping: 16, stiffness: 180, mass: 0.9 },
}

export const elevation = {
  card: { boxShadow: '0px 4px 16px rgba(16,32,64,0.10)' },
  raised: { boxShadow: '0px 8px 32px rgba(16,32,64,0.15)' },
}

const shadow = (offsetY: number, blurRadius: number, color: string) => ({
  offsetX: 0,
  offsetY,
  blurRadius,
  color,
})

const inset = (offsetY: number, blurRadius: number, color: string) => ({
  ...shadow(offsetY, blurRadius, color),
  inset: true,
})

/** A soft light around an accent. Colours that aren't six hex digits bring their own alpha. */
export function glow(color: string, blurRadius = 20, alpha = 0.18): ViewStyle {
  const hex = color.replace('#', '')
  const channels = [0, 2, 4].map(at => Number.parseInt(hex.slice(at, at + 2), 16))
  return {
    boxShadow: `0px 6px ${blurRadius}px ${hex.length === 6 ? `rgba(${channels},${alpha})` : color}`,
  }
}

export const glassSurface = ({ dark, g }: Theme, radius = 24): ViewStyle => ({
  backgroundColor: g.card,
  borderRadius: radius,
  boxShadow: [shadow(4, 16, dark ? 'rgba(0,0,0,0.40)' : 'rgba(16,32,64,0.10)'), inset(1, 2, g.specInner)],
})

const LIFT = {
  up: { offsetY: -12, blurRadius: 36, dark: 'rgba(0,0,0,0.50)', light: 'rgba(16,32,64,0.12)' },
  down: { offsetY: 8, blurRadius: 26, dark: 'rgba(0,0,0,0.42)', light: 'rgba(16,32,64,0.10)' },
}

export function frostedSurface(
  { dark, g }: Theme,
  radius: number,
  fill: string,
  { lift = 'down' }: { lift?: keyof typeof LIFT } = {},
): ViewStyle {
  const { offsetY, blurRadius, ...color } = LIFT[lift]
  return {
    backgroundColor: fill,
    borderRadius: radius,
    backgroundImage: `linear-gradient(180deg, ${g.sheenTop} 0%, ${g.sheenBottom} 36%, ${g.sheenBottom} 100%)`,
    boxShadow: [
      shadow(offsetY, blurRadius, dark ? color.dark : color.light),
      inset(1, 2, g.specInner),
      inset(-1, 2, g.innerShade),
    ],
  }
}

/** A selected chip or segment, and the circular glass buttons. */
export const liquidPill = ({ dark, g }: Theme, radius = 999): ViewStyle => ({
  backgroundColor: g.hi,
  borderRadius: radius,
  boxShadow: [shadow(4, 14, dark ? 'rgba(0,0,0,0.45)' : 'rgba(16,32,64,0.14)'), inset(1, 1.5, g.specInner)],
})

export const glassWell = ({ dark, g }: Theme, radius = 14): ViewStyle => ({
  backgroundColor: g.well,
  borderRadius: radius,
  borderWidth: 1,
  borderColor: dark ? 'rgba(255,255,255,0.10)' : 'rgba(255,255,255,0.55)',
})
