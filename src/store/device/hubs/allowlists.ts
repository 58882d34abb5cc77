import { syncAllowlist } from '@/ble/tables/allowlist-sync'
import { fetchHoursTable, type KeptAllowlist, toAllowlist, withHours } from '@/ble/tables/server-tables'
import { hasWarmLink } from '@/ble/warm/warm-link'
import { onErrand } from '@/ble/warm/warm-up'
import { askInLine } from '@/core/api/ask-in-line'
import { devicesAPI } from '@/core/api/devices'
import { bytesToBase64 } from '@/lib/bytes'
import { stopwatch } from '@/lib/deadline'
import { isRecord } from '@/lib/is-record'
import { savedRecord } from '@/lib/saved-record'
import { singleFlight } from '@/lib/single-flight'
import { MINUTE_MS } from '@/lib/time'
import { hubKey, type Module } from '@/model/records/module'
import { type Allowlist, type HoursTable, shouldReplaceCachedAllowlist } from '@/protocol/allowlist'
import { moduleOf } from '../base/modules'
import type { DeviceStoreApi, Slice } from '../base/slice'
import { mayLack } from './hub-tables'
import { isHeardLately } from './signal'

export interface AllowlistActions {
  /** Whether it is time to bring the hub its list again. */
  _allowlistSyncDue(moduleId: string): boolean
  /** Asks for the hub's list, and brings it there if a link is open already. Never fails. */
  _syncAllowlist(moduleId: string): Promise<void>
  /** Whether the phone has a list that the hub may lack, and has not been offered yet. */
  _lacksAllowlist(moduleId: string): boolean
  /**
   * Brings the hub that list, if there is one, over the link that is open. Asks no server, so that the link is busy with
   * the writing alone. Never fails.
   */
  _offerAllowlist(moduleId: string): Promise<void>
}

const SYNC_EVERY_MS = 5 * MINUTE_MS

// All by module id.
const lists = new Map<string, Allowlist>()
const syncing = new Map<string, Promise<void>>()
const syncs = new Map<string, Sync>()

interface Sync {
  age(): number
  /** Of the list that the server had by then. */
  version?: number
  /** To bring the hub its list. None follows one whose link has held: a hub that still lacks the list doesn't want it. */
  tries: number
}

/** A hub that loses each link over its list must not be kept from the doors by it. */
const MAX_TRIES = 3

/** Moves with every sign-out: what was fetched for one account must not land among the next one's lists. */
let generation = 0

const saved = savedRecord('zemi-allowlist-cache', stored =>
  isRecord(stored) ? (stored as Record<string, KeptAllowlist>) : undefined,
)

export const allowlistToDto = (list: Allowlist): KeptAllowlist => ({
  version: list.version,
  blob: bytesToBase64(list.blob),
  blob_v2: list.blobV2 && bytesToBase64(list.blobV2),
  blob_v3: list.blobV3 && bytesToBase64(list.blobV3),
  hours_blob: list.hours && bytesToBase64(list.hours.blob),
  hours_version: list.hours?.version,
  hours_issued_at: list.hours?.issuedAt,
  hours_required: list.hoursRequired,
  hours_unasked: list.hoursUnasked,
})

/** The newest list that the phone knows for the hub. */
export const cachedAllowlist = (moduleId: string) => lists.get(moduleId)

/** The generation whose lists were read back. */
let restoredIn: number | undefined

async function restore() {
  const before = generation
  if (restoredIn === before) return
  const records = await saved.read()
  if (generation !== before) return
  restoredIn = before
  for (const [moduleId, record] of Object.entries(records ?? {})) keep(moduleId, toAllowlist(record))
}

/** Takes over the lists of the last run. Never fails: what can't be read is fetched. All callers share one read. */
export const hydrateAllowlistCache = singleFlight(() => restore().catch(() => {}))

/** Answers whether the list is news; an answer of the server that was overtaken is none. */
function keep(moduleId: string, list: Allowlist): boolean {
  const known = lists.get(moduleId)
  const isNews = shouldReplaceCachedAllowlist(known, list)
  if (isNews) lists.set(moduleId, list)
  // Only hours that were issued a moment ago set a hub's clock.
  else if (known && isIssuedLater(list.hours, known.hours))
    lists.set(moduleId, { ...known, hours: list.hours })
  return isNews
}

const isIssuedLater = (hours: HoursTable | undefined, known: HoursTable | undefined) =>
  hours !== undefined && hours.version === known?.version && hours.issuedAt > known.issuedAt

function cacheAllowlist(moduleId: string, list: Allowlist) {
  if (keep(moduleId, list)) saveAllowlists()
}

/** New lists are written as they come, but not hours that were only issued anew: each hold gets some. */
export function saveAllowlists(): void {
  const records = [...lists].map(([id, known]) => [id, allowlistToDto(known)] as const)
  saved.write(Object.fromEntries(records)).catch(() => {})
}

/** The hub's list as the server has it now, with the hours that must reach the hub before it. */
async function request({ getState }: DeviceStoreApi, module: Module): Promise<Allowlist> {
  const [{ data }, hours] = await Promise.all([
    devicesAPI.getAllowlist(module.deviceId),
    fetchHoursTable(module, getState().deviceFw[hubKey(module)]),
  ])
  return withHours(toAllowlist(data), hours, lists.get(module.id), module.hoursVersion)
}

const fetches = new Map<string, Promise<Allowlist | undefined>>()

/** A fetch under way, for callers who can only wait a moment. */
export const allowlistFetch = (moduleId: string) => fetches.get(moduleId)

/** Fetches and keeps the hub's list; nothing when it can't be had or its account has left. Callers share one fetch. */
export function fetchAllowlist(store: DeviceStoreApi, module: Module): Promise<Allowlist | undefined> {
  const running = fetches.get(module.id)
  if (running) return running
  const before = generation
  const fetch = request(store, module)
    .then(
      list => {
        if (generation !== before) return undefined
        cacheAllowlist(module.id, list)
        return list
      },
      () => undefined,
    )
    .finally(() => {
      if (fetches.get(module.id) === fetch) fetches.delete(module.id)
    })
  fetches.set(module.id, fetch)
  return fetch
}

/** Resolves once no list is being brought to the hub. */
export const allowlistSyncSettled = (moduleId: string) => syncing.get(moduleId) ?? Promise.resolve()

/**
 * After somebody's access has changed: the phone gets the hub's new list now, to open the hub with also where there is
 * no network, and brings it to the hub at the next chance. A list that was asked for before may lack the change.
 */
export function expectNewAllowlist(store: DeviceStoreApi, module: Module): void {
  syncs.delete(module.id)
  fetches.delete(module.id)
  const before = generation
  void askInLine(
    () => fetchAllowlist(store, module),
    () => generation === before,
  )
}

/**
 * Brings hubs that the phone has heard a moment ago their lists now. Whoever takes somebody's access away mostly does so
 * on a page that listens for no hub, and then puts the phone away. Never fails.
 */
export function bringToHubsNear(store: DeviceStoreApi, modules: Module[]): void {
  for (const module of modules) void bringNow(store, module)
}

async function bringNow(store: DeviceStoreApi, module: Module) {
  if (!isHeardLately(store, module.id)) return
  const before = generation
  await fetchAllowlist(store, module)
  // Not the answer: of the same list asked for twice, only the first one tells that it does nothing but take access away,
  // and so needs no new hours.
  const list = lists.get(module.id)
  const hub = hubKey(module)
  if (list && mayLack(hub, store.getState().deviceFw[hub] ?? 0, list))
    await onErrand(
      module.canonicalId,
      async () => generation === before && syncAllowlist(module.canonicalId, list, { warmOnly: true }),
    )
}

async function bring(store: DeviceStoreApi, module: Module, sync: Sync) {
  const before = generation
  // Not by a fetch that runs already: the hub may be due because of a change since then.
  const answer = await request(store, module).catch(() => undefined)
  if (generation !== before) return
  if (answer) cacheAllowlist(module.id, answer)
  // Where the server can't be asked, the list that the phone has may still be newer than the hub's.
  const list = lists.get(module.id)
  if (list) await offer(module, list, sync)
}

async function offer({ canonicalId }: Module, list: Allowlist, sync: Sync) {
  if (!hasWarmLink(canonicalId)) return
  await syncAllowlist(canonicalId, list, { warmOnly: true })
  sync.tries = hasWarmLink(canonicalId) ? MAX_TRIES : sync.tries + 1
}

/** The caller has seen that no list is being brought to the hub. */
function noteSync(moduleId: string, work: Promise<void>): Promise<void> {
  const end = work.catch(() => {}).finally(() => syncing.delete(moduleId))
  syncing.set(moduleId, end)
  return end
}

/** The key lists of the hubs: which keys each obeys, and bringing them there. */
export const allowlists: Slice<object, AllowlistActions> = {
  initial: {},

  actions: (_set, get, store) => ({
    _allowlistSyncDue(moduleId) {
      if (syncing.has(moduleId)) return false
      const last = syncs.get(moduleId)
      // A load may have told of a newer list.
      if (!last || last.version !== moduleOf(store, moduleId)?.allowlistVersion) return true
      return last.age() >= SYNC_EVERY_MS
    },

    async _syncAllowlist(moduleId) {
      const module = moduleOf(store, moduleId)
      if (!module?.bleEnabled || syncing.has(moduleId)) return
      const sync: Sync = { age: stopwatch(), version: module.allowlistVersion, tries: 0 }
      syncs.set(moduleId, sync)
      await noteSync(moduleId, bring(store, module, sync))
    },

    _lacksAllowlist(moduleId) {
      const module = moduleOf(store, moduleId)
      const list = lists.get(moduleId)
      const { tries = 0 } = syncs.get(moduleId) ?? {}
      if (!module || !list || syncing.has(moduleId) || tries >= MAX_TRIES) return false
      const hub = hubKey(module)
      return mayLack(hub, get().deviceFw[hub] ?? 0, list)
    },

    async _offerAllowlist(moduleId) {
      const module = moduleOf(store, moduleId)
      const list = lists.get(moduleId)
      const sync = syncs.get(moduleId)
      if (module && list && sync && get()._lacksAllowlist(moduleId))
        await noteSync(moduleId, offer(module, list, sync))
    },
  }),

  forget() {
    generation++
    lists.clear()
    fetches.clear()
    syncs.clear()
    hydrateAllowlistCache.forget()
    saved.clear().catch(() => {})
  },
}
