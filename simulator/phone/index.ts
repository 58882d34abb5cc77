/** The phone that stands behind `@/platform` in a browser and in every test. Importing it starts the app. */
import type * as c from '@/platform/contract'
import { createCentral } from './central'
import { phone } from './device'
import { createGeofences } from './geofences'
import { createSecureKeys } from './keys'
import { createNotices } from './notices'
import { inBrowser } from './surroundings'
import { createSystem } from './system'

phone.startApp()
if (inBrowser) {
  // On a phone a text gives way to what stands beside it only with `flexShrink`; a browser would hide the fault.
  const style = document.createElement('style')
  style.textContent = ':where(div[dir]) { flex-shrink: 0; max-width: 100% }'
  document.head.append(style)
}

export const {
  facts,
  config,
  httpAdapter,
  storage,
  secureStorage,
  appState,
  network,
  haptics,
  keepAwake,
  systemPages,
  nativeSplash,
  display,
  backButton,
  permissions,
  locationSwitch,
  currentPosition,
  credentials,
  updates,
  crashReporter,
  smsReader,
} = createSystem(phone)

export const ble: c.BleCentral = createCentral(phone)
export const notices: c.Notices = createNotices(phone)
export const geofences: c.Geofences = createGeofences(phone)
export const secureKeys: c.SecureKeys = createSecureKeys(phone)

export const nativeModule = (name: c.NativeModuleName): c.NativeModule | null =>
  (!phone.now.missing.includes(name) && phone.nativeModules[name]) || null

export { screenReader } from '@/platform/web/screen-reader'
export { WebPage } from '@/platform/web/web-page'

export const useInsets = (): c.Insets => phone.insets
