import { base64ToBytes, bytesToHex } from '@/lib/bytes'
import { DAY_MS, MINUTE_MS } from '@/lib/time'
import { ALLOWLIST_V3_FW, BLE_HOURS_MIN_FW } from './firmware'
import type { LockHoursStatus } from './info-text'

/** The keys that a hub obeys, as the server issued them. */
export interface Allowlist {
  version: number
  /** For the oldest hubs, in one write. */
  blob: Uint8Array
  blobV2?: Uint8Array
  /** The scoped list: a scope for each key. */
  blobV3?: Uint8Array
  hours?: HoursTable
  /** The hub must hold at least this hours table before it may get the list. */
  hoursRequired?: number
  /** Nobody has asked for its hours: the hub was taken for one that has none. */
  hoursUnasked?: boolean
  /** The list version from which this list only takes access away. */
  removesOnlyFrom?: number
}

export interface HoursTable {
  version: number
  blob: Uint8Array
  /** Unix seconds. */
  issuedAt: number
}

/** A hub with an unset clock takes its time from the tables that it gets, so only a fresh one helps. */
export const HOURS_CLOCK_FRESH_MS = 10 * MINUTE_MS

const HEADER = 14
const ENTRY = 17
const TRAILER = 64

/** Key id (32 hexadecimal digits) → scope bits of a scoped list; undefined when the list is malformed. */
export function scopedEntries(blob: Uint8Array): Map<string, number> | undefined {
  if (blob.length < HEADER + TRAILER) return undefined
  const count = ((blob[12] ?? 0) << 8) | (blob[13] ?? 0)
  if (blob.length !== HEADER + ENTRY * count + TRAILER) return undefined
  const entries = new Map<string, number>()
  for (let i = 0; i < count; i++) {
    const entry = blob.subarray(HEADER + ENTRY * i, HEADER + ENTRY * (i + 1))
    entries.set(bytesToHex(entry.subarray(0, 16)), entry[16] ?? 0)
  }
  return entries
}

export function scopedBlobContainsKey(blob: string, keyHash: string): boolean {
  return (scopedEntries(base64ToBytes(blob))?.get(keyHash.toLowerCase()) ?? 0) !== 0
}

/** The cached version, when the fresh list only takes keys or scopes away from it. */
export function removalOnlyFrom(cached: Allowlist | undefined, fresh: Allowlist): number | undefined {
  if (!cached?.blobV3 || !fresh.blobV3 || fresh.version <= cached.version) return undefined
  const before = scopedEntries(cached.blobV3)
  const after = scopedEntries(fresh.blobV3)
  if (!before || !after) return undefined
  for (const [key, scope] of after) {
    const had = before.get(key)
    if (had === undefined || (scope & ~had) !== 0) return undefined
  }
  return cached.version
}

const richness = (list: Allowlist) => (list.blobV3 ? 2 : list.blobV2 ? 1 : 0)

export function shouldReplaceCachedAllowlist(cached: Allowlist | undefined, fresh: Allowlist): boolean {
  if (!cached) return true
  if (fresh.version !== cached.version) return fresh.version > cached.version
  if (cached.hoursUnasked && !fresh.hoursUnasked) return true
  if (richness(fresh) !== richness(cached)) return richness(fresh) > richness(cached)
  return (fresh.hours?.version ?? 0) > (cached.hours?.version ?? 0)
}

/** Whether an unlock must bring the hub its list. */
export function shouldCarryAllowlist(
  listVersion: number,
  listIsScoped: boolean,
  hubVersion: number | undefined,
  hubFirmware: number,
  hubFormat: number,
): boolean {
  if (hubVersion === undefined || listVersion > hubVersion) return true
  return listVersion === hubVersion && hubFirmware >= ALLOWLIST_V3_FW && hubFormat < 3 && listIsScoped
}

export function hoursWriteDue(
  hubFirmware: number,
  table: HoursTable | undefined,
  hub: LockHoursStatus | undefined,
  serverNow: number,
): boolean {
  if (hubFirmware < BLE_HOURS_MIN_FW || !table) return false
  if (!hub) return true
  if (hub.clockSet) return hub.version < table.version
  return tellsTime(table.issuedAt * 1000, serverNow)
}

/** Whether a table that was issued then may tell a hub the time. */
export function tellsTime(issuedAt: number, now: number): boolean {
  const age = now - issuedAt
  // One from days ahead is an old one, on a phone that has lost its date. A phone may well be an hour behind.
  return age <= HOURS_CLOCK_FRESH_MS && age > -DAY_MS
}
