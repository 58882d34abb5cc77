import type { VersionPair } from '@/settings/version-policy'

/** Whether version `a` is newer than `b`; equal names are told apart by their builds. */
export function isNewer(a: VersionPair, b: VersionPair): boolean {
  const [left, right] = [pieces(a.version), pieces(b.version)]
  for (let i = 0; i < Math.max(left.length, right.length); i++) {
    const difference = leadingInteger(left[i]) - leadingInteger(right[i])
    if (difference !== 0) return difference > 0
  }
  return leadingInteger(a.build) > leadingInteger(b.build)
}

/** The app store of "ios" counts builds anew for each version, so only the names tell there. */
export function isNewerOn(platform: string, a: VersionPair, b: VersionPair): boolean {
  if (platform !== 'ios') return isNewer(a, b)
  return isNewer({ ...a, build: '0' }, { ...b, build: '0' })
}

/** Somebody writes the server's versions by hand: 1.1 may come as a number, and must not end the app at its start. */
const pieces = (version: string) => String(version || '0').split('.')

const leadingInteger = (text = '') => Number(/^\d+/.exec(text)?.[0] ?? 0)
