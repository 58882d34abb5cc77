import { facts } from '@/platform'
import type { AppLang } from './language'

/** One variant of the app, as it is built for one store. */
export interface Flavor {
  defaultLang: AppLang
  /** "countryCode" takes international numbers; anything else takes Iranian mobile numbers. */
  phoneNumbers?: 'countryCode'
  /** Whether the app may ask for the phone's location at all. */
  askLocation: boolean
  ios?: { bundleIdentifier: string }
  android?: { package: string }
}

export type AppVariant = 'standard' | 'appstore'

const DEFAULT_VARIANT: AppVariant = 'standard'

const VARIANTS: Record<AppVariant, Flavor> = {
  standard: {
    defaultLang: 'fa',
    askLocation: true,
    android: { package: 'app.zemi' },
  },
  appstore: {
    defaultLang: 'en',
    phoneNumbers: 'countryCode',
    askLocation: false,
    ios: { bundleIdentifier: 'app.zemi.store' },
    android: { package: 'app.zemi.store' },
  },
}

/** Development and lab builds, whose ids end in ".dev" or ".lab", belong to the variant they are built from. */
export function variantForAppId(applicationId: string | null | undefined): AppVariant {
  const id = applicationId?.replace(/\.(dev|lab)$/, '')
  const names = Object.keys(VARIANTS) as AppVariant[]
  const match = names.find(name => {
    const { ios, android } = VARIANTS[name]
    return id && (id === ios?.bundleIdentifier || id === android?.package)
  })
  return match ?? DEFAULT_VARIANT
}

let running: AppVariant | undefined

export function appVariant(): AppVariant {
  running ??= variantForAppId(facts.applicationId)
  return running
}

export const flavor = (): Flavor => VARIANTS[appVariant()]
