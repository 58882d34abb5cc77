/**
 * The tables that the server makes and the hubs keep. The app passes them on unread (it only looks into the entries
 * of a scoped list), so their layout is the world's own affair: this file is where server and hub agree on it.
 *
 * legacy list   version u32 · count u16 · count × key id (16)
 * list 2        version u32 · count u16 · count × (key id (16) · scope)
 * list 3        version u32 · hours version it requires u32 · 0 u32 · count u16 · entries as in list 2 · seal (64)
 * hours         version u32 · issued at, Unix seconds u32 · count u16 · count × (key id (16) · opcode · n · n × range)
 * range         days (bit 0 is Saturday) · start u16 · end u16, in minutes of the day in Tehran
 */
import { createHash } from 'node:crypto'

export type ListFormat = 1 | 2 | 3
/** What a hub is given as a table; a list goes by its format. */
export type TableKind = ListFormat | 'hours' | 'keypads'

/** What a key may do at a hub; bits of an entry's scope. */
export const SCOPE = { door: 1, garage: 2, settings: 4 } as const
export const EVERY_SCOPE = SCOPE.door | SCOPE.garage | SCOPE.settings

export interface KeyList {
  version: number
  /** Key id (32 lower-case hexadecimal digits) to scope bits. */
  keys: Map<string, number>
  /** The hub must hold at least this hours table first; only list 3 can say so. */
  hoursRequired: number
}

export interface HoursRange {
  days: number
  start: number
  end: number
}

interface HoursEntry {
  keyId: string
  /** The command that these hours limit; a key without an entry for a command is free to use it at any time. */
  opcode: number
  ranges: HoursRange[]
}

export interface HoursTable {
  version: number
  /** Unix seconds. A hub without a clock of its own takes the time from here. */
  issuedAt: number
  entries: HoursEntry[]
}

/** A list with such a version ends the hub's service: it forgets everybody and belongs to nobody. */
export const RESET_VERSION = 0x800000

const ENTRY = 17
const SEAL = 64

/** A key's id: what the server calls its `key_hash`. */
export const keyIdOf = (publicKey: Uint8Array) =>
  createHash('sha256').update(publicKey).digest('hex').slice(0, 32)

const u16 = (value: number) => [(value >> 8) & 255, value & 255]
export const u32 = (value: number) => [...u16(value >>> 16), ...u16(value & 0xffff)]
const idBytes = (id: string) => Buffer.from(id, 'hex')
export const seal = (bytes: Uint8Array) => createHash('sha512').update(bytes).digest()

export function writeKeyList(list: KeyList, format: ListFormat): Uint8Array {
  // The legacy list knows no scopes and its hubs only the main relay: whoever may not open that stays off it.
  const keys = [...list.keys].filter(([, scope]) => format > 1 || scope & SCOPE.door)
  const entries = keys.flatMap(([id, scope]) => [...idBytes(id), ...(format > 1 ? [scope] : [])])
  const hours = format === 3 ? [...u32(list.hoursRequired), ...u32(0)] : []
  const body = Uint8Array.from([...u32(list.version), ...hours, ...u16(keys.length), ...entries])
  return format === 3 ? Uint8Array.from([...body, ...seal(body)]) : body
}

/** None when the bytes are not a list of that format. */
export function readKeyList(bytes: Uint8Array, format: ListFormat): KeyList | undefined {
  const countAt = format === 3 ? 12 : 4
  const entry = format === 1 ? ENTRY - 1 : ENTRY
  const sealed = format === 3 ? SEAL : 0
  if (bytes.length < countAt + 2 + sealed) return undefined
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const count = view.getUint16(countAt)
  const end = countAt + 2 + count * entry
  if (bytes.length !== end + sealed) return undefined
  if (sealed && !seal(bytes.subarray(0, end)).equals(bytes.subarray(end))) return undefined

  const keys = new Map<string, number>()
  for (let at = countAt + 2; at < end; at += entry) {
    const scope = format === 1 ? SCOPE.door : bytes[at + 16]!
    keys.set(Buffer.from(bytes.subarray(at, at + 16)).toString('hex'), scope)
  }
  return { version: view.getUint32(0), keys, hoursRequired: format === 3 ? view.getUint32(4) : 0 }
}

export function writeHoursTable(table: HoursTable): Uint8Array {
  const entries = table.entries.flatMap(({ keyId, opcode, ranges }) => [
    ...idBytes(keyId),
    opcode,
    ranges.length,
    ...ranges.flatMap(({ days, start, end }) => [days, ...u16(start), ...u16(end)]),
  ])
  return Uint8Array.from([
    ...u32(table.version),
    ...u32(table.issuedAt),
    ...u16(table.entries.length),
    ...entries,
  ])
}

/** None when the bytes are not an hours table. */
export function readHoursTable(bytes: Uint8Array): HoursTable | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  try {
    const entries: HoursEntry[] = []
    let at = 10
    for (let left = view.getUint16(8); left > 0; left--) {
      const keyId = Buffer.from(bytes.subarray(at, at + 16)).toString('hex')
      const opcode = view.getUint8(at + 16)
      const ranges = Array.from({ length: view.getUint8(at + 17) }, (_, i) => {
        const range = at + 18 + i * 5
        return {
          days: view.getUint8(range),
          start: view.getUint16(range + 1),
          end: view.getUint16(range + 3),
        }
      })
      entries.push({ keyId, opcode, ranges })
      at += 18 + ranges.length * 5
    }
    if (at !== bytes.length) return undefined
    return { version: view.getUint32(0), issuedAt: view.getUint32(4), entries }
  } catch (error) {
    if (error instanceof RangeError) return undefined // the table ends too early
    throw error
  }
}

export const TEHRAN_OFFSET_MIN = 210
export const DAY_MIN = 1440

/** Whether one of the ranges holds the moment; a range past midnight belongs to the day on which it begins. */
export function withinHours(ranges: HoursRange[], nowMs: number): boolean {
  const minutes = Math.floor(nowMs / 60_000) + TEHRAN_OFFSET_MIN
  const minute = minutes % DAY_MIN
  const today = (Math.floor(minutes / DAY_MIN) + 5) % 7 // 1 January 1970 was a Thursday, day 5
  const yesterday = (today + 6) % 7
  const on = (days: number, day: number) => (days & (1 << day)) !== 0
  return ranges.some(({ days, start, end }) => {
    if (end < start) return (on(days, today) && minute >= start) || (on(days, yesterday) && minute < end)
    // 23:59 stands for the end of the day.
    return on(days, today) && minute >= start && (minute < end || end === DAY_MIN - 1)
  })
}
