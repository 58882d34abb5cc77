import { facts } from '@/platform'

/** The platform's own glass, its blur view, a browser's backdrop filter, or flat colours. */
export type GlassBackend = 'liquid' | 'blur' | 'css' | 'none'

export interface GlassPlatformFacts {
  os: string
  hasBackdropFilter: boolean
  hasGlassEffect: boolean
  hasBlur: boolean
  liquidAvailable(): boolean
}

export function resolveGlassImpl(phone: GlassPlatformFacts): GlassBackend {
  if (phone.os === 'web') return phone.hasBackdropFilter ? 'css' : 'none'
  if (phone.os !== 'ios' && phone.os !== 'android') return 'none'
  if (phone.os === 'ios' && phone.hasGlassEffect && phone.liquidAvailable()) return 'liquid'
  return phone.hasBlur ? 'blur' : 'none'
}

// Neither Android nor a browser has glass of the platform's own.
export const GLASS_BACKDROP_IMPL = resolveGlassImpl({
  os: facts.platform,
  hasBackdropFilter: facts.IS_WEB && globalThis.CSS?.supports?.('backdrop-filter', 'blur(1px)'),
  hasGlassEffect: false,
  hasBlur: facts.hasBlurView,
  liquidAvailable: () => false,
})
