import { flushDoorReports, flushUnlockFailures, reconcileUnlockLog } from '@/ble/ble-index'
import { devicesAPI, usersAPI } from '@/core/api/api-client'
import { askInLine } from '@/core/api/ask-in-line'
import { listOf } from '@/core/api/list-of'
import { serverNowMs } from '@/core/session/server-clock'
import { activityCache } from '@/core/session/sign-in-storage'
import { tr } from '@/i18n/i18n'
import { reportMistake } from '@/lib/report-mistake'
import type { ActivityRow } from '@/model/activity/activity'
import { mergeActivity } from '@/model/activity/activity-feed'
import { deviceToModule } from '@/model/records/device-mapping'
import type { DeviceRecord } from '@/model/records/device-record'
import type { Invite } from '@/model/records/invite'
import { type ByHub, hubKey, hubKeyOf, type Module } from '@/model/records/module'
import { aggregateUsers } from '@/model/records/people'
import type { Person } from '@/model/records/person'
import { useHouseStore } from '../../house-store'
import { generation } from '../base/generation'
import { deriveNotifications } from '../base/messages'
import { rememberModules } from '../base/remember-modules'
import type { DeviceStoreApi } from '../base/slice'
import { confirmPairingsFromServer, settlePairConfirmed } from '../doors/sensor-pairing'
import { linkedAgainAfterRelease, serverDoorsFrom, serverDoorUpdate } from '../doors/server-doors'
import { askFeeds, beginFeedRequest, fetchHouseRows, fetchMyRows, noteFeedPages } from './feeds'

/** Unlocks over Bluetooth wait for the list of hubs, but no longer than this. */
export const ACCESS_REFRESH_TIMEOUT_MS = 4000
/** What the feeds have not been asked for by then, they are asked for by the next load. */
const FEEDS_MS = 15_000
const ACTIVITY_CACHE_ROWS = 60

interface Load {
  userId: number
  startedAt: number
  /** No newer load, no change and no sign-out has come since. */
  isCurrent(): boolean
  /** Nor a poll of the doors. */
  hasNewestDoors(): boolean
}

function beginLoad(userId: number): Load {
  const load = ++generation.load
  const doors = ++generation.doors
  return {
    userId,
    startedAt: Date.now(),
    isCurrent: () => load === generation.load,
    hasNewestDoors: () => doors === generation.doors,
  }
}

/**
 * Gets everything that the server knows of the user's hubs. Never fails: the state tells how it ended. On a slow line
 * it ends without the hubs, and takes them over when they come after all.
 */
export function fullLoad(store: DeviceStoreApi, userId: number): Promise<void> {
  const load = beginLoad(userId)
  store.setState({ loading: true, accessRefreshing: true, error: null })

  const fail = (error?: unknown) => {
    if (error) reportMistake(error)
    if (!load.isCurrent()) return
    store.setState({ loading: false, accessRefreshing: false, error: tr('toast.loadFailed') })
    endLoad(store, [])
  }

  return new Promise(resolve => {
    const tooLong = setTimeout(() => {
      fail()
      resolve()
    }, ACCESS_REFRESH_TIMEOUT_MS)

    devicesAPI
      .getDevices()
      .finally(() => clearTimeout(tooLong))
      .then(async devices => {
        if (!load.isCurrent()) return
        const { modules, users } = takeHubs(store, load, devices)
        await loadFeeds(store, load, modules, users)
        if (load.isCurrent()) endLoad(store, modules)
      })
      .catch(fail)
      .then(resolve)
  })
}

/** However the load went, what this phone has to tell the server gets its next try. */
function endLoad({ getState, setState }: DeviceStoreApi, modules: Module[]) {
  setState({ activitySettled: true })
  void reconcileUnlockLog(modules)
  void flushDoorReports()
  void flushUnlockFailures()
  void getState().flushParkingSetups()
}

function takeHubs(store: DeviceStoreApi, load: Load, devices: DeviceRecord[]) {
  const now = Date.now()
  const users = aggregateUsers(devices, load.userId, serverNowMs())
  const modules = devices.map((device, i) =>
    deviceToModule(device, { primary: i === 0, currentUserId: load.userId }),
  )
  const firmwares: ByHub<number> = {}
  for (const { device_id, ble_fw_version } of devices)
    if (ble_fw_version != null) firmwares[hubKeyOf(device_id)] = ble_fw_version

  const state = store.getState()
  const rows = devices.map(({ id, door }) => ({ device: id, door }))
  const links = modules.map(module => [hubKey(module), module.sensorEndpointId] as const)
  const linkedAgain = linkedAgainAfterRelease(links, state.sensorReleased, load.startedAt)
  store.setState({
    modules,
    users,
    deviceFw: { ...state.deviceFw, ...firmwares },
    notifications: deriveNotifications(modules, state.notifications),
    accessRefreshing: false,
    error: null,
    ...(load.hasNewestDoors() &&
      serverDoorUpdate(state, serverDoorsFrom(rows, modules, state.serverDoor, now), linkedAgain, now)),
  })
  rememberModules(store)
  settlePairConfirmed(store)
  confirmPairingsFromServer(store)
  return { modules, users }
}

/** Whatever isn't answered leaves what was there. */
async function loadFeeds(store: DeviceStoreApi, load: Load, modules: Module[], users: Person[]) {
  const { selectedId: houseId } = useHouseStore.getState()
  const isNewestFeed = beginFeedRequest()
  const giveUpAt = performance.now() + FEEDS_MS
  const isWanted = () => load.isCurrent() && performance.now() < giveUpAt

  const [invites, myEvents, houseRows, feeds] = await Promise.all([
    askInLine(async () => listOf<Invite>(await usersAPI.listInvites()), isWanted),
    askInLine(() => fetchMyRows(users), isWanted),
    houseId === null ? [] : askInLine(() => fetchHouseRows(houseId, users), isWanted),
    askFeeds(
      modules.map(module => ({ module, page: 1 })),
      users,
      isWanted,
    ),
  ])
  if (!load.isCurrent()) return

  const state = store.getState()
  const silent = new Set(feeds.filter(({ rows }) => !rows).map(({ module }) => module.id))
  // The rows of a house that was chosen meanwhile have come by themselves.
  const { selectedId: shownHouse } = useHouseStore.getState()
  const keepsHouse = !houseRows || shownHouse !== houseId
  const stays = (row: ActivityRow) =>
    row.moduleId ? silent.has(row.moduleId) : keepsHouse && row.houseId === shownHouse

  // Otherwise somebody has scrolled on meanwhile.
  const isNewest = isNewestFeed()
  const activity = mergeActivity([
    ...feeds.flatMap(({ rows = [] }) => rows),
    ...(houseRows ?? []),
    ...(isNewest ? state.activity.filter(stays) : state.activity),
  ])
  if (isNewest) noteFeedPages(feeds)
  const startsAnew = isNewest && (modules.length === 0 || silent.size < modules.length)
  store.setState({
    activity,
    ...(startsAnew && { activityPage: 1, activityMore: true }),
    invites: invites ?? state.invites,
    myEvents: myEvents ?? state.myEvents,
    loading: false,
    error: null,
  })
  void activityCache.save({
    accountId: load.userId,
    // What somebody typed at a keypad may be nearly right: it stays out of plain storage.
    rows: activity.slice(0, ACTIVITY_CACHE_ROWS).map(({ digits: _typed, ...row }) => row),
    actors: users.map(({ id, name, you }) => ({ id, name, you })),
  })
  void store.getState().refreshFirmwareLatest()
}
