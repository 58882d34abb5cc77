import { mapChanged } from '@/lib/map-changed'
import { DAY_MS, MINUTE_MS, parseTime } from '@/lib/time'
import type { DoorRowRecord } from '../records/device-record'
import { type ByHub, type HubKey, hubKey, type Module } from '../records/module'
import { type DoorObservation, reportTime, type ServerDoor } from './door-observation'
import { withSensorLink } from './door-position'
import { hasSensor } from './sensor-hosts'

export const DOOR_POLL_MS = 1000
/** After the server said "too many requests", polls are spaced for this long. */
export const DOOR_POLL_BACKOFF_MS = 30_000
/** With a tick each second, this gives a poll every third. */
const BACKOFF_GAP_MS = 2500
/** A heartbeat only replaces one that is at least this much older: hubs send them all the time. */
const HEARTBEAT_STEP_MS = 5000
/** The longest that the door of a released sensor stays hidden. */
export const SENSOR_RELEASE_MS = DAY_MS
/** A report this soon after the release may still tell of the old sensor. */
const RELEASE_MARGIN_MS = 5000
export const DOOR_REPORT_MIN_GAP_MS = 10_000
/** The server's reading is refreshed once it is this old, even when it is right. */
export const DOOR_REPORT_STALE_MS = 10 * MINUTE_MS

/** Once the phone's clock was set back, the last time lies ahead, and must not hold everything up until it has come. */
const distance = (now: number, last: number) => Math.abs(now - last)

export function doorPollDue(
  now: number,
  lastPollAt: number | undefined,
  throttledAt: number | undefined,
): boolean {
  if (lastPollAt === undefined || throttledAt === undefined) return true
  return distance(now, throttledAt) >= DOOR_POLL_BACKOFF_MS || distance(now, lastPollAt) >= BACKOFF_GAP_MS
}

/** Whether the server has anything to say about doors: a pairing to confirm, or a door that some hub reports. */
export function doorPollWanted(state: {
  modules: Module[]
  serverDoor: ByHub<ServerDoor>
  deviceDoor: ByHub<DoorObservation>
  pairTapAt: ByHub<number>
  pairConfirmedAt: ByHub<number>
}): boolean {
  const { modules, serverDoor, deviceDoor, pairTapAt, pairConfirmedAt } = state
  if (Object.keys(pairTapAt).length > 0 || Object.keys(pairConfirmedAt).length > 0) return true
  return (
    Object.values(serverDoor).some(door => door.source === 'lock' || door.heartbeatAt !== undefined) ||
    modules.some(module => module.lastHeartbeat && hasSensor(module, deviceDoor[hubKey(module)]))
  )
}

/** Links each hub's sensor to the door that the server names; the same list when nothing changed. */
export function applyDoorLinks(modules: Module[], rows: DoorRowRecord[]): Module[] {
  // A row without the key says nothing about the link; null says that there is none.
  const links = new Map(rows.map(row => [row.device, row.sensor_endpoint]))
  return mapChanged(modules, module => {
    const link = links.get(module.deviceId)
    if (link === undefined) return module
    const sensorEndpointId = link ?? undefined
    return module.sensorEndpointId === sensorEndpointId ? module : withSensorLink(module, sensorEndpointId)
  })
}

/** Takes the hubs' heartbeats from the door rows; the same list without news. */
export function applyHeartbeats(modules: Module[], serverDoor: ByHub<ServerDoor>): Module[] {
  return mapChanged(modules, module => {
    const heartbeatAt = serverDoor[hubKey(module)]?.heartbeatAt
    if (heartbeatAt === undefined) return module
    const known = parseTime(module.lastHeartbeat)
    if (known !== undefined && heartbeatAt - known < HEARTBEAT_STEP_MS) return module
    return { ...module, lastHeartbeat: new Date(heartbeatAt).toISOString() }
  })
}

export function serverConfirmsPairing(server: ServerDoor | undefined, since: number): boolean {
  return server?.source === 'lock' && server.heartbeatAt !== undefined && server.heartbeatAt >= since
}

/**
 * Hides what the server still says about the doors of released sensors, until it has fresh news, the hub is linked
 * again or a day has passed.
 */
export function applySensorRelease(
  serverDoor: ByHub<ServerDoor>,
  released: ByHub<number>,
  now: number,
  linkedAgain?: ReadonlySet<string>,
): { serverDoor: ByHub<ServerDoor>; released: ByHub<number> } {
  const isHidden = (hub: HubKey) => {
    const releasedAt = released[hub]
    if (releasedAt === undefined || linkedAgain?.has(hub) || distance(now, releasedAt) >= SENSOR_RELEASE_MS)
      return false
    const server = serverDoor[hub]
    const reportedAt = server && server.open !== null ? reportTime(server) : undefined
    return reportedAt === undefined || reportedAt <= releasedAt + RELEASE_MARGIN_MS
  }
  return {
    serverDoor: keepKeys(serverDoor, hub => !isHidden(hub)),
    released: keepKeys(released, isHidden),
  }
}

function keepKeys<T>(entries: ByHub<T>, keep: (hub: HubKey) => boolean): ByHub<T> {
  const kept = Object.entries(entries).filter(([hub]) => keep(hub as HubKey))
  return kept.length === Object.keys(entries).length ? entries : Object.fromEntries(kept)
}

/** Whether the phone tells the server what it read of a door; `forced` when it saw the door move. */
export function shouldReportDoor(
  server: ServerDoor | undefined,
  open: boolean,
  forced: boolean,
  now: number,
  lastReportAt: number | undefined,
): boolean {
  if (forced) return true
  if (lastReportAt !== undefined && distance(now, lastReportAt) < DOOR_REPORT_MIN_GAP_MS) return false
  if (server?.open !== open) return true
  const reportedAt = reportTime(server)
  return reportedAt === undefined || distance(now, reportedAt) >= DOOR_REPORT_STALE_MS
}
