import type { StateCreator, StoreApi } from 'zustand'
import type { TextStorage } from '@/platform'
import { isRecord } from './is-record'
import { pause } from './pause'
import { type SavedRecord, savedRecord } from './saved-record'

interface SavedOptions<T> {
  /** The key of the record in the storage. Under another one phones would start without what they have kept. */
  name: string
  storage: TextStorage
  version?: number
  /** Turns the state of a record with another version into today's. */
  migrate?: (state: unknown, version: number) => Partial<NoInfer<T>>
  /** Whether this app knows the stored values: a newer one may have left others before it was taken back. */
  isKnown?: (state: Partial<NoInfer<T>>) => boolean
  /** What of the state is saved; all of it unless told. */
  partialize?: (state: NoInfer<T>) => Partial<NoInfer<T>>
  /** What holds from when the app has to start without the record, until the phone can read it. */
  untilRead?: () => Promise<Partial<NoInfer<T>>>
}

interface Saved {
  state: object
  version: number
}

const readSaved = (stored: unknown): Saved | undefined =>
  isRecord(stored) && isRecord(stored.state)
    ? { state: stored.state, version: Number(stored.version) }
    : undefined

/** Waits between the first tries to read a record: the app doesn't start before their end. */
const READ_AGAIN_MS = [100, 300, 1000, 5000]

/** Until the next try to read or save a record, while the app goes on without. */
const LATER_MS = 15_000

/** Such tries to read a record. Then it is lost, and a new one takes its place: else no change would ever be kept again. */
const LATER_READS = 6

/**
 * Phones now and then fail to read what they can read a moment later, most of all what they keep encrypted. To take that
 * for an empty record would sign people out, and the next change would be written over their settings.
 */
export async function readPatiently<T>(record: SavedRecord<T>): Promise<T | undefined> {
  for (const ms of READ_AGAIN_MS) {
    try {
      return await record.read()
    } catch {
      await pause(ms)
    }
  }
  return record.read()
}

/** A newer app may have kept a list or map in another form before it was taken back: this one would fail at each start. */
const fits = (value: unknown, first: unknown) =>
  Array.isArray(first) ? Array.isArray(value) : !isRecord(first) || isRecord(value)

type Change<T> = T | Partial<T> | ((state: T) => T | Partial<T>)

interface Restoring {
  restored: Promise<boolean | undefined>
}

declare module 'zustand/vanilla' {
  interface StoreMutators<S, A> {
    saved: S & Restoring
  }
}

/**
 * Makes a store that saves itself: `create<State>()(savedStore(set => ({ … }), { name, storage }))`.
 *
 * The stored record arrives some time after the store is made. Until then nothing is written, or the defaults would
 * replace it, as they do with zustand's own `persist`. The changes made meanwhile are made again on the restored state. So
 * write a change that builds on the state as a function: `set(s => ({ names: { ...s.names, [id]: name } }))`. One that
 * replaces the whole state needs no record, and is written at once.
 */
export function savedStore<T extends object>(
  state: StateCreator<T>,
  {
    name,
    storage,
    version = 0,
    migrate,
    isKnown = () => true,
    partialize = all => all,
    untilRead,
  }: SavedOptions<T>,
): StateCreator<T, [], [['saved', never]]> {
  return (set, get, api) => {
    const record = savedRecord(name, readSaved, storage)
    const early: Change<T>[] = []
    let isReading = true
    /** To save again after a failure. */
    let isWaiting = false

    /** What can't be saved stays in memory, and is saved once the phone has room again. */
    function save() {
      record.write({ state: partialize(get()), version }).catch(async () => {
        if (isWaiting) return
        isWaiting = true
        await pause(LATER_MS)
        isWaiting = false
        save()
      })
    }

    const setAndSave: StoreApi<T>['setState'] = (change: Change<T>, replace?: boolean) => {
      set(change as T, replace as true)
      if (replace) isReading = false
      if (isReading) early.push(change)
      else save()
    }

    // All that follows the read happens in one go: a change in between would be lost.
    async function restore(laterReads = LATER_READS): Promise<boolean | undefined> {
      let saved: Saved | undefined
      try {
        saved = await readPatiently(record)
      } catch {
        if (laterReads > 0) {
          // The app starts without it, and writes nothing over it: what fails is mostly the phone, not the record.
          void pause(LATER_MS).then(() => restore(laterReads - 1))
          if (untilRead && laterReads === LATER_READS) set(await untilRead())
          return undefined
        }
      }
      if (!isReading) return false
      isReading = false
      const state = saved && stateFrom(saved)
      set(state ?? get(), true)
      if (early.length > 0) save()
      return state !== undefined
    }

    /** A record that can't be migrated, or that the early changes don't fit, counts as none. */
    function stateFrom(saved: Saved): T | undefined {
      try {
        const isToday = !migrate || saved.version === version
        const state: Partial<T> = isToday ? saved.state : migrate(saved.state, saved.version)
        if (!isKnown(state)) return undefined
        const usable = Object.entries(state).filter(([field, value]) => fits(value, first[field as keyof T]))
        return early.reduce<T>(apply, { ...first, ...Object.fromEntries(usable) })
      } catch {
        return undefined
      }
    }

    api.setState = setAndSave
    const first = state(setAndSave, get, api)
    Object.assign(api, { restored: restore() })
    return first
  }
}

/**
 * Resolves once the store has taken over its stored record (true), or has found none that it knows (false). Undefined
 * where the phone can't read it yet: it may still come.
 */
export const whenRestored = (store: Restoring) => store.restored

const apply = <T>(state: T, change: Change<T>): T => ({
  ...state,
  ...(typeof change === 'function' ? (change as (state: T) => Partial<T>)(state) : change),
})
