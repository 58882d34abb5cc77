import { randomId } from '@/lib/random-id'
import type { ActivityActor, ActivityRow } from '@/model/activity/activity'
import type { Module } from '@/model/records/module'
import { secureStorage, storage, type TextStorage } from '@/platform'

interface Tokens {
  access?: string
  refresh?: string
}

/** The sign-in and what belongs to it, encrypted by the phone. */
export const persistStorage = inOrder(secureStorage)

const savedTokens = record<Tokens>('auth-tokens', persistStorage)
/** None until the stored tokens are read or new ones are set. */
let heldTokens: Tokens | undefined

/** Changes hold at once; the promises tell when they are stored. */
export const tokens = {
  async hydrate(): Promise<void> {
    const saved = heldTokens ?? (await savedTokens.load()) ?? {}
    heldTokens ??= saved
  },
  access: () => heldTokens?.access,
  refresh: () => heldTokens?.refresh,
  /** Without a refresh token the one that is held stays. */
  set(access: string, refresh?: string | null): Promise<void> {
    heldTokens = { access, refresh: refresh ?? heldTokens?.refresh }
    return savedTokens.save(heldTokens)
  },
  clear(): Promise<void> {
    heldTokens = {}
    return savedTokens.clear()
  },
}

const DEVICE_KEY = 'device-id'
let deviceId: string | undefined

/** Names this installation to the server. */
export const device = {
  async hydrate(): Promise<void> {
    const saved = deviceId ?? (await persistStorage.getItem(DEVICE_KEY))
    if (deviceId) return
    deviceId = saved || randomId(32)
    if (!saved) await persistStorage.setItem(DEVICE_KEY, deviceId)
  },
  id: () => deviceId,
}

/** What the device store shows before its first load. Hubs hold radio codes of cars, so they are protected too. */
export const moduleCache = cache<Module[]>('module-cache', persistStorage)
/** Long and without secrets: protected storage would only be slow with it. */
export const activityCache = cache<{ rows: ActivityRow[]; actors: ActivityActor[] }>(
  'activity-cache',
  inOrder(storage),
)

/** Never fails: what can't be kept or read has to be had again. */
export function cache<T>(key: string, storage: TextStorage) {
  const saved = record<T>(key, storage)
  return {
    load: () => saved.load().catch(() => null),
    save: (value: T) => saved.save(value).catch(() => {}),
    clear: () => saved.clear().catch(() => {}),
  }
}

function record<T>(key: string, storage: TextStorage) {
  return {
    /** Null without a record that can be read; rejects when the storage can't. */
    async load(): Promise<T | null> {
      const text = await storage.getItem(key)
      try {
        return JSON.parse(text ?? 'null')
      } catch {
        return null
      }
    },
    save: (value: T) => storage.setItem(key, JSON.stringify(value)),
    clear: () => storage.removeItem(key),
  }
}

/** The phone may finish two writes in either order: a late removal would take a newer value with it. */
function inOrder(storage: TextStorage): TextStorage {
  const last = new Map<string, Promise<unknown>>()
  function next<T>(key: string, run: () => Promise<T>): Promise<T> {
    const turn = (last.get(key) ?? Promise.resolve()).then(run, run)
    last.set(key, turn)
    return turn
  }
  return {
    getItem: key => next(key, () => storage.getItem(key)),
    setItem: (key, value) => next(key, () => storage.setItem(key, value)),
    removeItem: key => next(key, () => storage.removeItem(key)),
  }
}
