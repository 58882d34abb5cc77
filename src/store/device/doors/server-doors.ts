import { serverNowMs } from '@/core/session/server-clock'
import { type ServerDoor, toServerDoor } from '@/model/door-state/door-observation'
import { applySensorRelease } from '@/model/door-state/door-poll'
import type { DoorRowRecord } from '@/model/records/device-record'
import { type ByHub, type HubKey, hubKey, type Module } from '@/model/records/module'
import { savedReleased } from './sensor-records'

type Known = { serverDoor: ByHub<ServerDoor>; sensorReleased: ByHub<number> }

/** The server's rows by hub. Rows without news stay the records that they were. */
export function serverDoorsFrom(
  rows: Pick<DoorRowRecord, 'device' | 'door'>[],
  modules: Module[],
  known: ByHub<ServerDoor>,
  now: number,
): ByHub<ServerDoor> {
  const hubs = new Map(modules.map(module => [module.deviceId, hubKey(module)]))
  const doors: ByHub<ServerDoor> = {}
  for (const { device, door } of rows) {
    const hub = hubs.get(device)
    if (hub && door) doors[hub] = toServerDoor(door, now, known[hub], serverNowMs())
  }
  return doors
}

/** The state after new rows. The doors of sensors that this phone released stay hidden for a while. */
export function serverDoorUpdate(
  { modules: before, serverDoor, sensorReleased }: Known & { modules: Module[] },
  rows: ByHub<ServerDoor>,
  modules: Module[],
  now: number,
): Known {
  const after = applySensorRelease(rows, sensorReleased, now, linkedAnew(before, modules))
  if (after.released !== sensorReleased) savedReleased.write(after.released).catch(() => {})
  return { serverDoor: sameRows(serverDoor, after.serverDoor), sensorReleased: after.released }
}

const sameRows = (before: ByHub<ServerDoor>, after: ByHub<ServerDoor>) => {
  const hubs = Object.keys(after) as HubKey[]
  const same = hubs.length === Object.keys(before).length && hubs.every(hub => before[hub] === after[hub])
  return same ? before : after
}

/** Hubs with a sensor at a door, where the server knew of none before. */
function linkedAnew(before: Module[], now: Module[]): ReadonlySet<HubKey> {
  const unlinked = new Set(before.filter(hasNoLink).map(hubKey))
  return new Set(now.filter(module => !hasNoLink(module) && unlinked.has(hubKey(module))).map(hubKey))
}

const hasNoLink = ({ sensorEndpointId }: Module) => sensorEndpointId === undefined
