import { facts } from '@/platform'
import { ALLOWLIST_V3_FW } from '@/protocol/firmware'
import { NATIVE_ACCOUNT_KEYS_SUPPORTED } from '../keys/native-unlock'
import { isSupportedAndroidBuild, MIN_SUPPORTED_ANDROID_BUILD } from './native-update'
import { webCryptoAvailable } from './platform-flags'

/** The oldest Android build that can drive hubs with scoped key lists. */
export const SCOPED_FIRMWARE_MIN_ANDROID_BUILD = MIN_SUPPORTED_ANDROID_BUILD

/** Whether this installation can drive hubs that take nothing but scoped key lists. */
export function canUseScopedFirmware(
  platform: string = facts.platform,
  nativeBuild = facts.buildNumber,
  accountKeysSupported = NATIVE_ACCOUNT_KEYS_SUPPORTED,
  webCrypto = webCryptoAvailable(),
): boolean {
  if (platform === 'web') return webCrypto
  if (!accountKeysSupported) return false
  return platform === 'ios' || (platform === 'android' && isSupportedAndroidBuild(nativeBuild))
}

export const needsAppUpdateForFirmware = (hubFirmware: number) =>
  hubFirmware >= ALLOWLIST_V3_FW && !canUseScopedFirmware()
