import { isRecord } from '@/lib/is-record'
import { randomId } from '@/lib/random-id'
import { type SavedRecord, savedRecord, savedText } from '@/lib/saved-record'
import { readPatiently } from '@/lib/saved-store'
import { textOf } from '@/lib/text-of'
import type { ActivityActor, ActivityRow } from '@/model/activity/activity'
import type { Module } from '@/model/records/module'
import { secureStorage } from '@/platform'

interface Tokens {
  access?: string
  refresh?: string
}

/** The sign-in and what belongs to it, encrypted by the phone. */
export const persistStorage = secureStorage

const savedTokens = savedRecord<Tokens>(
  'auth-tokens',
  stored =>
    isRecord(stored) ? { access: textOf(stored.access), refresh: textOf(stored.refresh) } : undefined,
  persistStorage,
)
/** None until the stored tokens are read or new ones are set. */
let heldTokens: Tokens | undefined

/** Changes hold at once; the promises tell when they are stored. */
export const tokens = {
  async hydrate(): Promise<void> {
    const saved = heldTokens ?? (await savedTokens.read()) ?? {}
    heldTokens ??= saved
  },
  /** The tabs of a browser share them, and another one may have got newer ones. */
  async readAgain(): Promise<void> {
    heldTokens = (await savedTokens.read()) ?? heldTokens
  },
  access: () => heldTokens?.access,
  refresh: () => heldTokens?.refresh,
  /** Without a refresh token the one that is held stays. */
  set(access: string, refresh?: string | null): Promise<void> {
    heldTokens = { access, refresh: refresh ?? heldTokens?.refresh }
    return savedTokens.write(heldTokens)
  },
  clear(): Promise<void> {
    heldTokens = {}
    return savedTokens.clear()
  },
}

const savedDeviceId = savedText('device-id', persistStorage)
let deviceId: string | undefined

/** Names this installation to the server. */
export const device = {
  async hydrate(): Promise<void> {
    const saved = deviceId ?? (await savedDeviceId.read())
    if (deviceId) return
    deviceId = saved || randomId(32)
    if (!saved) await savedDeviceId.write(deviceId)
  },
  id: () => deviceId,
}

/**
 * What the device store shows its account before the first load. Hubs hold radio codes of cars, so they are protected
 * too.
 */
export const moduleCache = cache(
  savedRecord(
    'module-cache',
    stored =>
      isRecord(stored) && Array.isArray(stored.modules)
        ? { accountId: Number(stored.accountId), modules: stored.modules as Module[] }
        : undefined,
    persistStorage,
  ),
)
/** Long and without secrets: protected storage would only be slow with it. */
export const activityCache = cache(
  savedRecord('activity-cache', stored =>
    isRecord(stored) && Array.isArray(stored.rows) && Array.isArray(stored.actors)
      ? {
          accountId: Number(stored.accountId),
          rows: stored.rows as ActivityRow[],
          actors: stored.actors as ActivityActor[],
        }
      : undefined,
  ),
)

/** Never fails: what can't be kept or read has to be had again. */
function cache<T>(record: SavedRecord<T>) {
  return {
    load: () =>
      readPatiently(record).then(
        saved => saved ?? null,
        () => null,
      ),
    save: (value: T) => record.write(value).catch(() => {}),
    clear: () => record.clear().catch(() => {}),
  }
}
