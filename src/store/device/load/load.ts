import { devicesAPI } from '@/core/api/devices'
import { currentSession, useAuthStore } from '@/core/session/auth-store'
import { moduleCache } from '@/core/session/sign-in-storage'
import { stopwatch } from '@/lib/deadline'
import { mapChanged } from '@/lib/map-changed'
import { MINUTE_MS, parseTime } from '@/lib/time'
import { waitWithin } from '@/lib/wait-within'
import type { DeviceRecord } from '@/model/records/device-record'
import type { Invite } from '@/model/records/invite'
import type { Module } from '@/model/records/module'
import type { Person } from '@/model/records/person'
import { syncHouse } from '../../house-store'
import { generation } from '../base/generation'
import { HOUSES_WAIT_MS } from '../base/send'
import type { DeviceStoreApi, Slice } from '../base/slice'
import { fetchAhead } from '../hubs/fetch-ahead'
import { ACCESS_REFRESH_TIMEOUT_MS, fullLoad } from './full-load'

export interface LoadState {
  /** In the server's order. */
  modules: Module[]
  /** Everybody with access to one of the hubs, the user first. */
  users: Person[]
  invites: Invite[]
  /** The server has told the hubs and who has access, be there any or none. The phone keeps no people. */
  hubsTold: boolean
  /** A full load runs. */
  loading: boolean
  /** Hubs and access are being fetched: unlocks over Bluetooth wait for them. */
  accessRefreshing: boolean
  /** Pulled down by a person. */
  refreshing: boolean
  /** Why the last full load failed. */
  error: string | null
}

export interface LoadActions {
  /** Joins the load that runs, if any. Never rejects: `error` tells of a failure. */
  fetchAll(): Promise<void>
  /**
   * For after the server agreed to a change: a load that began before would bring the old state back, so a new one
   * takes its place. It has ended once the hubs and rights are there: the feeds may follow. With `refetch: false` the
   * caller loads later, after the last of several changes.
   */
  reloadAfterChange(options?: { refetch?: boolean }): Promise<void>
  refresh(): Promise<void>
  /** Each minute: which hubs are online, and which have a newer key list. Now and then, or after a failed load, all else. */
  refreshHeartbeats(): Promise<void>
}

interface RunningLoad {
  generation: number
  userId: number
  age(): number
  end: Promise<void>
  /** Ends the wait for this load, now or together with a newer one. */
  settle(newer?: Promise<void>): void
}

let running: RunningLoad | undefined

/** On a tablet by the door the app stays open for weeks, while others open doors and change the house. */
const LOAD_EVERY_MS = 5 * MINUTE_MS
let sinceLoad = stopwatch()

/** None takes longer, unless the phone has slept meanwhile: then its answers may be hours old. */
const LONGEST_MS = MINUTE_MS

const isCurrent = (load: RunningLoad, userId: number) =>
  load.generation === generation.load && load.userId === userId && load.age() < LONGEST_MS

/** Joins the running load unless it is out of date. Whoever waits for that one then gets the end of the new one. */
function joinLoad(store: DeviceStoreApi, userId: number): Promise<void> {
  const last = running
  if (last && isCurrent(last, userId)) return last.end

  let settle: RunningLoad['settle'] = () => {}
  const end = new Promise<void>(resolve => {
    settle = resolve
  })
  sinceLoad = stopwatch()
  const ended = fullLoad(store, userId)
  const load = { generation: generation.load, userId, age: stopwatch(), end, settle }
  running = load
  last?.settle(end)
  ended.then(() => {
    settle()
    if (running === load) running = undefined
  })
  return end
}

const ACCESS_WAIT_MS = ACCESS_REFRESH_TIMEOUT_MS + 500

/** Whether the hubs and rights are there, after waiting for them a little. */
export async function loadEnds({ getState, subscribe }: DeviceStoreApi): Promise<boolean> {
  if (!getState().accessRefreshing) return true
  let stop = () => {}
  const end = new Promise<void>(resolve => {
    stop = subscribe(state => !state.accessRefreshing && resolve())
  })
  const { completed } = await waitWithin(end, ACCESS_WAIT_MS)
  stop()
  return completed
}

/** Takes over the heartbeat, and that there is a newer key list: somebody's access may have ended. */
function withNews(module: Module, device: DeviceRecord | undefined): Module {
  const { last_heartbeat, allowlist_version, hours_version } = device ?? {}
  const isAlive = (parseTime(last_heartbeat) ?? 0) > (parseTime(module.lastHeartbeat) ?? 0)
  const hasNewList = (allowlist_version ?? 0) > (module.allowlistVersion ?? 0)
  if (!isAlive && !hasNewList) return module
  return {
    ...module,
    ...(isAlive && { lastHeartbeat: last_heartbeat ?? undefined }),
    ...(hasNewList && { allowlistVersion: allowlist_version ?? undefined, hoursVersion: hours_version }),
  }
}

/** The hubs, their people and invitations, as the server tells them. */
export const load: Slice<LoadState, LoadActions> = {
  initial: {
    modules: [],
    users: [],
    invites: [],
    hubsTold: false,
    loading: false,
    accessRefreshing: false,
    refreshing: false,
    error: null,
  },
  actions: (set, get, store) => ({
    async fetchAll() {
      const userId = useAuthStore.getState().user?.id
      if (userId !== undefined) await joinLoad(store, userId)
    },

    async reloadAfterChange({ refetch = true } = {}) {
      generation.load++
      generation.news++
      if (refetch) {
        void get().fetchAll()
        await loadEnds(store)
      } else set({ loading: false, accessRefreshing: false })
    },

    async refresh() {
      if (get().refreshing) return
      const session = currentSession()
      set({ refreshing: true })
      await Promise.allSettled([get().fetchAll(), waitWithin(syncHouse(), HOUSES_WAIT_MS)])
      if (session === currentSession()) set({ refreshing: false })
    },

    async refreshHeartbeats() {
      if (!useAuthStore.getState().user || get().loading) return
      const before = generation.load
      const devices = await devicesAPI.getDevices().catch(() => undefined)
      if (!devices || before !== generation.load) return
      const told = new Map(devices.map(device => [device.id, device]))
      const modules = mapChanged(get().modules, module => withNews(module, told.get(module.deviceId)))
      if (modules !== get().modules) set({ modules })
      fetchAhead(store)
      // Whoever has no door waits to be invited, and notices may not reach them.
      const hasFirstDoors = get().modules.length === 0 && devices.length > 0
      // The phone doesn't tell when the server can be reached again. It has just answered: no hold will wait long for this.
      if (!hasFirstDoors && get().error === null && sinceLoad() < LOAD_EVERY_MS) return
      void get().fetchAll()
      void syncHouse()
    },
  }),
  forget() {
    generation.load++
    generation.news++
    void moduleCache.clear()
  },
}
