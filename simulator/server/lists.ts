import { toBase64 } from '../bytes.ts'
import { worldTime } from '../clock.ts'
import {
  type HoursTable,
  type KeyList,
  type ListFormat,
  RESET_VERSION,
  SCOPE,
  writeHoursTable,
  writeKeyList,
} from '../tables.ts'
import { isActive, opcodesOf, openDevice, rangesOf, scopeOf } from './access.ts'
import { Refusal } from './answers.ts'
import { versionsOfTests } from './bench.ts'
import { hasNewPassword } from './broker.ts'
import type { Device } from './devices.ts'
import type { Server } from './index.ts'
import { keysOfKeypads } from './keypad-records.ts'
import type { App } from './subject.ts'
import { versionOf } from './versions.ts'

const SCOPED_LIST_FIRMWARE = 20
const LIST_2_FIRMWARE = 4
const HOURS_FIRMWARE = 37

/** By hub that was removed: the list that ends its service, until it has come. */
export const records = () => ({ lastLists: new Map<string, KeyList>() })

export function requests(app: App, server: Server) {
  app.get('/devices/:device/allowlist/', c => {
    const { device } = openDevice(server, c.var.account, c.req.param('device'))
    const list = keyList(server, device, { byPhone: true })
    return c.json({
      version: list.version,
      blob: toBase64(writeKeyList(list, 1)),
      blob_v2: toBase64(writeKeyList(list, 2)),
      blob_v3: toBase64(writeKeyList(list, 3)),
      hours_required: list.hoursRequired,
    })
  })

  app.get('/devices/:device/hours_table/', c => {
    const table = hoursTable(server, openDevice(server, c.var.account, c.req.param('device')).device)
    if (table.version === 0) throw new Refusal(409, { error: 'no_hours_table' })
    return c.json({
      version: table.version,
      blob: toBase64(writeHoursTable(table)),
      issued_at: table.issuedAt,
    })
  })
}

/** The server's own key, with which it closes gates, comes to a hub by a phone, and then stays. */
export function keyList(server: Server, device: Device, { byPhone = false } = {}): KeyList {
  const keys = new Map(
    keysIn(server, device).map(({ grant, key_hash }): [string, number] => [key_hash, scopeOf(grant)]),
  )
  for (const key of keysOfKeypads(server, device)) keys.set(key, SCOPE.door)
  const hours = hoursTable(server, device)
  const hoursRequired = hours.entries.length > 0 || hours.version > 1 ? hours.version : 0
  // Every change of access counts, also for people whose phone has no key yet.
  const grants = device.grants.map(grant => [grant.account, scopeOf(grant), isActive(grant)])
  const closesGate = device.endpoints.some(endpoint => endpoint.auto_close?.enabled)
  // By the hub, not by its owner's record: it may still hold a list of the last owner.
  const version = versionOf(server, `keys ${device.device_id}`, [...keys, hoursRequired, grants, closesGate])

  const { id } = server.records.ownKey
  const isKnown = server.hubs.get(device.device_id)?.list.keys.has(id)
  const hasOwnKey = closesGate && (byPhone || isKnown === true)
  if (hasOwnKey) keys.set(id, SCOPE.garage)
  const first = versionsOfTests(server, device.device_id)
  return { version: first + version * 2 + Number(hasOwnKey), keys, hoursRequired }
}

/** Version 0 for a hub that can't keep one. */
export function hoursTable(server: Server, device: Device): HoursTable {
  const issuedAt = Math.floor(worldTime() / 1000)
  if (device.ble_fw_version < HOURS_FIRMWARE) return { version: 0, issuedAt, entries: [] }
  const entries = keysIn(server, device).flatMap(({ grant, key_hash }) =>
    device.endpoints.flatMap(endpoint => {
      const ranges = rangesOf(grant.hours, endpoint.id)
      return ranges.length ? opcodesOf(endpoint).map(opcode => ({ keyId: key_hash, opcode, ranges })) : []
    }),
  )
  return { version: versionOf(server, `hours ${device.device_id}`, entries), issuedAt, entries }
}

/** Connected hubs get their new tables by themselves; others when a phone brings them. */
export function catchUp(server: Server) {
  const { lastLists } = server.records
  for (const [id, list] of lastLists) {
    const hub = server.hubs.get(id)
    if (!hub?.isOnline) continue
    lastLists.delete(id)
    const kind = formatFor(hub.firmware)
    if (!hasNewPassword(server, id)) hub.takeTable({ kind, bytes: writeKeyList(list, kind) })
  }
  for (const device of server.records.devices) {
    const hub = server.hubs.get(device.device_id)
    if (!hub?.isOnline) continue
    const isDue =
      keyList(server, device).version > hub.list.version ||
      hoursTable(server, device).version > hub.hours.version ||
      // After an update of its firmware.
      formatFor(device.ble_fw_version) > hub.list.format
    if (isDue) pushTables(server, device)
  }
}

/** Gives a connected hub its newest tables, in the form that its firmware takes. */
export function pushTables(server: Server, device: Device) {
  const hub = server.hubs.get(device.device_id)
  if (!hub?.isOnline) return
  const hours = hoursTable(server, device)
  if (hours.version) hub.takeTable({ kind: 'hours', bytes: writeHoursTable(hours) })
  const kind = formatFor(device.ble_fw_version)
  hub.takeTable({ kind, bytes: writeKeyList(keyList(server, device), kind) })
}

/**
 * Lists that end the service of a hub whose device was removed. It also forgets its network then: somebody far away may
 * have claimed it by its name.
 */
export function resetLists(server: Server, device: Device) {
  const list: KeyList = {
    version: RESET_VERSION + keyList(server, device).version,
    keys: new Map(),
    hoursRequired: 0,
  }
  server.records.lastLists.set(device.device_id, list)
  return {
    version: list.version,
    reset_blob: toBase64(writeKeyList(list, 1)),
    reset_blob_v2: toBase64(writeKeyList(list, 2)),
    reset_blob_v3: toBase64(writeKeyList(list, 3)),
  }
}

const formatFor = (firmware: number): ListFormat =>
  firmware >= SCOPED_LIST_FIRMWARE ? 3 : firmware >= LIST_2_FIRMWARE ? 2 : 1

/** A phone's key counts as long as its sign-in: without internet, a lost phone would go on opening doors for a day. */
const keysIn = (server: Server, device: Device) =>
  device.grants
    .filter(grant => isActive(grant))
    .flatMap(grant =>
      server.records.keys
        .filter(
          ({ account, session }) =>
            account === grant.account && (!session || server.sessions.isOpen(session)),
        )
        .map(({ key_hash }) => ({ grant, key_hash })),
    )
