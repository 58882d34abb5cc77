export { useSafeAreaInsets as useInsets } from 'react-native-safe-area-context'
export { appState } from './app-state'
export { crashReporter } from './crash-reporter'
export {
  backButton,
  display,
  haptics,
  keepAwake,
  nativeSplash,
  network,
  screenReader,
  systemPages,
} from './device'
export { config, facts } from './facts'
export { currentPosition, geofences, locationSwitch } from './location'
export { credentials, nativeModule, secureKeys, smsReader } from './native'
export { notices } from './notices'
export { permissions } from './permissions'
export { ble } from './radio'
export { secureStorage, storage } from './storage'
export { updates } from './updates'
export { WebPage } from './web-page'

/** The HTTP library's own way is right on a phone. */
export const httpAdapter = undefined
