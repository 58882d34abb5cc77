import type { StateCreator, StoreApi } from 'zustand'
import { type PersistStorage, persist } from 'zustand/middleware'
import type { TextStorage } from '@/platform'

interface SavedOptions<T, S> {
  /** The key of the record in the storage. */
  name: string
  storage: TextStorage
  version?: number
  /** Turns the state of a record with another version into today's. */
  migrate?: (state: unknown, version: number) => S
  /** What of the state is saved; all of it unless told. */
  partialize?: (state: T) => S
  /** Lays a restored state over the first one, for stores that check what they read. */
  merge?: (restored: unknown, first: T) => T
}

type Change<T> = Parameters<StoreApi<T>['setState']>[0]

/**
 * Makes a store that saves itself: `create<State>()(savedStore(set => ({ … }), { name, storage }))`.
 *
 * The stored record arrives some time after the store is made. Until then nothing is written, or the defaults would
 * replace it, and the changes made meanwhile are made again on the restored state. So write a change that builds on
 * the state as a function: `set(s => ({ names: { ...s.names, [id]: name } }))`.
 */
export function savedStore<T extends object, S = T>(
  state: StateCreator<T, [['zustand/persist', unknown]]>,
  { storage, migrate, merge = overlay, ...options }: SavedOptions<T, S>,
): StateCreator<T, [], [['zustand/persist', S]]> {
  return (set, get, api) => {
    const early: Change<T>[] = []
    let reading = true

    const noting =
      (write: StoreApi<T>['setState']): StoreApi<T>['setState'] =>
      (change: Change<T>, replace?: boolean) => {
        if (reading) early.push(change)
        write(change as T, replace as true)
      }
    api.setState = noting(api.setState)

    const saved = persist<T, [], [], S>(state, {
      ...options,
      storage: recordStorage<S>(storage, () => !reading),
      migrate: (old, version) => {
        try {
          return migrate?.(old, version) as S
        } catch {
          return undefined as S
        }
      },
      merge: (restored, current) => {
        reading = false
        try {
          return early.reduce<T>(apply, merge(restored, early.length > 0 ? api.getInitialState() : current))
        } catch {
          return current
        }
      },
      onRehydrateStorage: () => () => {
        if (early.length > 0) api.setState(same => same)
        early.length = 0
      },
    })
    return saved(noting(set), get, api)
  }
}

/** Resolves once the store has taken over its stored record, or has found none that it can read. */
export function whenRestored(store: {
  persist: { hasHydrated(): boolean; onFinishHydration(run: () => void): () => void }
}): Promise<void> {
  if (store.persist.hasHydrated()) return Promise.resolve()
  return new Promise(resolve => {
    const stop = store.persist.onFinishHydration(() => {
      stop()
      resolve()
    })
  })
}

const overlay = <T>(restored: unknown, first: T): T => ({ ...first, ...(restored as Partial<T>) })

const apply = <T>(state: T, change: Change<T>): T => ({
  ...state,
  ...(typeof change === 'function' ? (change as (state: T) => Partial<T>)(state) : change),
})

function recordStorage<S>(storage: TextStorage, mayWrite: () => boolean): PersistStorage<S> {
  return {
    getItem: async name => {
      try {
        const record = JSON.parse((await storage.getItem(name)) ?? 'null')
        return typeof record?.state === 'object' ? record : null
      } catch {
        return null
      }
    },
    // What can't be saved stays in memory, and the next change tries again.
    setItem: async (name, value) => {
      if (mayWrite()) await storage.setItem(name, JSON.stringify(value)).catch(() => {})
    },
    removeItem: name => storage.removeItem(name).catch(() => {}),
  }
}
