import { worldTime } from '../clock.ts'
import { opcodesOf } from './access.ts'
import { armingFields } from './arming.ts'
import type { Device } from './devices.ts'
import { logEvent } from './events.ts'
import type { Server } from './index.ts'
import { notify } from './push.ts'
import type { App } from './subject.ts'

/** What the server last heard of a hub's door. */
export interface DoorRow {
  open: boolean | null
  /** How it stood when that was last known: after a power cut its hub only hears of the next movement. */
  wasOpen: boolean | null
  changedAt: number | null
  /** "lock" when the hub said it, "phone" when a phone did. */
  source: 'lock' | 'phone'
  seenAt: number | null
}

export const records = () => ({
  /** By device id; null once its sensor was released. */
  doors: new Map<number, DoorRow | null>(),
})

/** A door that nobody's command moved within this time was moved by hand. */
const COMMAND_MOVES_MS = 30_000

const LEFT_OPEN_MS = 10 * 60_000

export function requests(_app: App, server: Server) {
  server.doorMoved.subscribe(({ device, open }) => {
    const changedAt = server.records.doors.get(device.id)?.changedAt
    const tellOwners = () => {
      const row = server.records.doors.get(device.id)
      if (!row?.open || row.changedAt !== changedAt) return
      const owners = device.grants.filter(({ role }) => role === 'owner').map(({ account }) => account)
      const data = { kind: 'leftOpen', deviceId: device.id }
      notify(server, owners, 'leftOpen', {
        title: device.name,
        body: 'A door has been open for a while.',
        data,
      })
    }
    if (open) setTimeout(tellOwners, LEFT_OPEN_MS)
  })

  server.doorMoved.subscribe(({ device, open }) => {
    if (commandThatMoved(server, device)) return
    logEvent(server, null, {
      event_type: 'door_manual',
      event_data: { open },
      device: device.id,
      endpoint: device.sensor_endpoint,
    })
  })
}

/**
 * The first command after `since` that may have just moved the door with the sensor, and not another one. The hub itself
 * tells what it has opened: a phone without network reports it much later.
 */
export function commandThatMoved({ hubs }: Server, device: Device, since = 0) {
  const door = device.endpoints.find(({ id }) => id === device.sensor_endpoint)
  const opcodes = door ? opcodesOf(door) : []
  const earliest = Math.max(since, worldTime() - COMMAND_MOVES_MS)
  return hubs
    .get(device.device_id)
    ?.pulses.find(({ opcode, at }) => at > earliest && opcodes.includes(opcode))
}

/** A connected hub tells how its door stands. */
export function hear(server: Server, device: Device) {
  const hub = server.hubs.get(device.device_id)
  if (!hub?.isOnline) return
  // The number of a new hub comes from the first phone that reads it.
  if (device.ble_fw_version > 0) {
    if (hub.firmware > device.ble_fw_version)
      logEvent(server, null, { event_type: 'ota_update', device: device.id })
    device.ble_fw_version = hub.firmware
  }
  const { open, paired, releasing } = hub.sensor.state
  if (paired && !releasing) noteDoor(server, device, { open, source: 'lock', at: worldTime() })
  else server.records.doors.set(device.id, null)
}

export function noteDoor(
  server: Server,
  device: Device,
  { open, source, at }: Pick<DoorRow, 'open' | 'source'> & { at: number },
) {
  const last = server.records.doors.get(device.id)
  const wasOpen = last?.wasOpen ?? null
  const hasMoved = open !== null && wasOpen === !open
  const changedAt = hasMoved ? at : (last?.changedAt ?? null)
  server.records.doors.set(device.id, { open, wasOpen: open ?? wasOpen, source, seenAt: at, changedAt })
  if (hasMoved) server.doorMoved.emit({ device, open })
}

const ageOf = (at: number | null) => (at === null ? null : Math.max(0, Math.floor((worldTime() - at) / 1000)))

/** Only a hub with a door sensor has a door state. */
export function doorOf(server: Server, device: Device) {
  const row = server.records.doors.get(device.id)
  if (row === null || (!row && device.sensor_endpoint === null)) return undefined
  const hub = server.hubs.get(device.device_id)
  const heartbeatAt = hub?.network.heartbeatAt ?? null
  const { open, changedAt, source, seenAt } = row ?? {
    open: null,
    changedAt: null,
    source: 'lock',
    seenAt: null,
  }
  return {
    state: open === null ? null : open ? 'open' : 'closed',
    changed_age_s: ageOf(changedAt),
    source,
    // With every heartbeat a hub confirms what it said last.
    seen_age_s: ageOf(source === 'lock' && seenAt !== null ? Math.max(seenAt, heartbeatAt ?? 0) : seenAt),
    heartbeat_age_s: ageOf(heartbeatAt),
    lock_online: hub?.isOnline ?? false,
    ...armingFields(server, device, open),
  }
}
