import type { Hono } from 'hono'
import { type HoursTable, type KeyList, type ListFormat, writeHoursTable, writeKeyList } from '../tables.ts'
import { isActive, opcodesOf, openDevice, rangesOf, scopeOf } from './access.ts'
import { type Env, Refusal } from './answers.ts'
import type { ServerHub } from './hubs.ts'
import type { Device, Records } from './records.ts'

const SCOPED_LIST_FIRMWARE = 20
const LIST_2_FIRMWARE = 4
const HOURS_FIRMWARE = 37

/** The tables that the hubs enforce, made from grants and registered keys. Whatever changes them makes a new version. */
export class Lists {
  readonly #records: Records
  readonly #versions = new Map<string, { version: number; content: string }>()

  constructor(records: Records) {
    this.#records = records
  }

  keys(device: Device): KeyList {
    const keys = new Map(
      this.#keysIn(device).map(({ grant, key_hash }): [string, number] => [key_hash, scopeOf(grant)]),
    )
    const hours = this.hours(device)
    const hoursRequired = hours.entries.length > 0 || hours.version > 1 ? hours.version : 0
    return { version: this.#version(`keys ${device.id}`, [...keys, hoursRequired]), keys, hoursRequired }
  }

  /** Version 0 for a hub that can't keep one. */
  hours(device: Device): HoursTable {
    const issuedAt = Math.floor(Date.now() / 1000)
    if (device.ble_fw_version < HOURS_FIRMWARE) return { version: 0, issuedAt, entries: [] }
    const entries = this.#keysIn(device).flatMap(({ grant, key_hash }) =>
      device.endpoints.flatMap(endpoint => {
        const ranges = rangesOf(grant.hours, endpoint.id)
        return ranges.length ? opcodesOf(endpoint).map(opcode => ({ keyId: key_hash, opcode, ranges })) : []
      }),
    )
    return { version: this.#version(`hours ${device.id}`, entries), issuedAt, entries }
  }

  /** Gives a connected hub its newest tables, in the form that its firmware takes. */
  push(device: Device, hub: ServerHub) {
    const firmware = device.ble_fw_version
    const hours = this.hours(device)
    if (hours.version) hub.takeTable({ kind: 'hours', bytes: writeHoursTable(hours) })
    const kind: ListFormat = firmware >= SCOPED_LIST_FIRMWARE ? 3 : firmware >= LIST_2_FIRMWARE ? 2 : 1
    hub.takeTable({ kind, bytes: writeKeyList(this.keys(device), kind) })
  }

  #keysIn(device: Device) {
    return device.grants
      .filter(grant => isActive(grant))
      .flatMap(grant =>
        this.#records.keys
          .filter(({ account }) => account === grant.account)
          .map(({ key_hash }) => ({ grant, key_hash })),
      )
  }

  #version(table: string, made: unknown) {
    const content = JSON.stringify(made)
    const last = this.#versions.get(table)
    if (last?.content === content) return last.version
    const version = (last?.version ?? 0) + 1
    this.#versions.set(table, { version, content })
    return version
  }
}

const base64 = (bytes: Uint8Array) => Buffer.from(bytes).toString('base64')

export function listRequests(app: Hono<Env>, records: Records, lists: Lists) {
  app.get('/devices/:device/allowlist/', c => {
    const list = lists.keys(openDevice(records, c.var.account, c.req.param('device')).device)
    return c.json({
      version: list.version,
      blob: base64(writeKeyList(list, 1)),
      blob_v2: base64(writeKeyList(list, 2)),
      blob_v3: base64(writeKeyList(list, 3)),
      hours_required: list.hoursRequired,
    })
  })

  app.get('/devices/:device/hours_table/', c => {
    const table = lists.hours(openDevice(records, c.var.account, c.req.param('device')).device)
    if (table.version === 0) throw new Refusal(409, { error: 'no_hours_table' })
    return c.json({
      version: table.version,
      blob: base64(writeHoursTable(table)),
      issued_at: table.issuedAt,
    })
  })
}
