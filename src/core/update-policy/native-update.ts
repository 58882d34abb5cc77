import { config, facts } from '@/platform'
import type { VersionPair, VersionPolicy } from '@/settings/version-policy'
import { isNewerOn } from './version-compare'

/** The lowest Android build that may run without an update. */
export const MIN_SUPPORTED_ANDROID_BUILD = 35

export const CAFE_BAZAAR_URL = config.appStoreUrl

/** Whether the installed app must be replaced by a newer one from the store before it may be used. */
export function requiresNativeAppUpdate(
  platform: string = facts.platform,
  build = facts.buildNumber,
  policy?: VersionPolicy | null,
  version = facts.versionName,
): boolean {
  const installed = { version: version || '0', build: build || '0' }
  const min = minimumOf(policy, platform)
  const isTooOld = min !== undefined && isNewerOn(platform, min, installed)
  if (platform === 'android') return !isSupportedAndroidBuild(build) || isTooOld
  return platform === 'ios' && !!policy?.ios_url && isTooOld
}

export const isSupportedAndroidBuild = (build: string | null) =>
  /^\d+$/.test(build ?? '') && Number(build) >= MIN_SUPPORTED_ANDROID_BUILD

/** A minimum that nobody can install yet would lock everyone out, so it doesn't count. */
function minimumOf(policy: VersionPolicy | null | undefined, platform: string): VersionPair | undefined {
  const min = policy?.min ?? undefined
  const latest = policy?.latest
  const isReachable = !(latest?.version || latest?.build) || !min || !isNewerOn(platform, min, latest)
  return isReachable ? min : undefined
}
