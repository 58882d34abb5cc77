import { serverNowMs } from '@/core/session/server-clock'
import { type ServerDoor, toServerDoor } from '@/model/door-state/door-observation'
import { applySensorRelease } from '@/model/door-state/door-poll'
import type { DoorRowRecord } from '@/model/records/device-record'
import { type ByHub, type HubKey, hubKey, type Module } from '@/model/records/module'
import { linkGoneAt, savedReleased } from './sensor-records'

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
  { serverDoor, sensorReleased }: Known,
  rows: ByHub<ServerDoor>,
  linkedAgain: ReadonlySet<HubKey>,
  now: number,
): Known {
  const after = applySensorRelease(rows, sensorReleased, now, linkedAgain)
  if (after.released !== sensorReleased) {
    savedReleased.write(after.released).catch(() => {})
    for (const hub of linkGoneAt.keys()) if (!(hub in after.released)) linkGoneAt.delete(hub)
  }
  return { serverDoor: sameRows(serverDoor, after.serverDoor), sensorReleased: after.released }
}

const sameRows = (before: ByHub<ServerDoor>, after: ByHub<ServerDoor>) => {
  const hubs = Object.keys(after) as HubKey[]
  const same = hubs.length === Object.keys(before).length && hubs.every(hub => before[hub] === after[hub])
  return same ? before : after
}

/**
 * Hubs whose sensor was released here and that were without one in between: what the server links now is a new one.
 * `askedAt` is when the request went out.
 */
export function linkedAgainAfterRelease(
  links: Iterable<readonly [HubKey, number | null | undefined]>,
  released: ByHub<number>,
  askedAt: number,
): ReadonlySet<HubKey> {
  const again = new Set<HubKey>()
  for (const [hub, sensorEndpointId] of links) {
    if (!(hub in released)) continue
    const goneAt = linkGoneAt.get(hub)
    if (sensorEndpointId == null) linkGoneAt.set(hub, Date.now())
    else if (goneAt !== undefined && goneAt < askedAt) again.add(hub)
  }
  return again
}
