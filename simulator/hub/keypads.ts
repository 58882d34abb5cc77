/*
 * Checks digits typed at a keypad against the codes in the hub's table, has the hub open the door,
 * and logs the outcome. Digits pass the keypad's right, the lockout and the code's time, in that
 * order; five wrong codes with no opening between them start a lockout of two hours. New tables
 * come in through the hub, and phones page through the log, each connection with its own place.
 */
import { worldTime } from '../clock.ts'
import {
  type Code,
  type KeypadTable,
  type Outcome,
  printOf,
  readKeypadTable,
  writeLogRecord,
} from '../keypad-tables.ts'
import type { Characteristic, DeviceLink } from '../radio.ts'
import { keyIdOf, SCOPE } from '../tables.ts'
import type { Row } from '../thing.ts'
import { can } from './firmware.ts'
import { GATT } from './gatt.ts'
import type { Hub } from './index.ts'
import type { Part } from './part.ts'

const WRONG_CODES = 5
const LOCKED_MS = 2 * 3_600_000
/** As many records as fit into one value. */
const RECORDS_PER_READ = 4

const NO_CODES: KeypadTable = { version: 0, issuedAt: 0, releases: 0, codes: [] }

/** The keypads that may open the hub's door, the codes that it checks for them, and what was typed there. */
export class Keypads implements Part {
  readonly #hub: Hub
  table: KeypadTable = NO_CODES
  /** As a hub whose storage is full: tables come and don't stay. */
  keepsTable = false
  isLogOff = false
  /** Oldest first; the first one has the number 1. */
  readonly log: Uint8Array[] = []
  /** Which record each phone reads next. */
  readonly #cursors = new Map<DeviceLink, number>()
  #wrongCodes = 0
  #lockedUntil = 0

  constructor(hub: Hub) {
    this.#hub = hub
  }

  get isLockedOut() {
    return this.#lockedUntil > worldTime()
  }

  /**
   * The log stays, so its record numbers go on.
   */
  removed() {
    this.table = NO_CODES
  }

  // ── What the keypads ask ──────────────────────────────────────────────────

  enter(publicKey: Uint8Array, digits: string): Outcome | 'unknown keypad' {
    if (!this.#obeys(publicKey)) return 'unknown keypad'
    if (this.isLockedOut) return 'locked'
    const code = this.table.codes.find(({ print }) => print === printOf(digits))
    // A known code outside its time neither adds to the wrong codes nor clears their count.
    if (code) return this.#isTimeFor(code) ? this.open(publicKey, code.id) : this.#note('inactive', code.id)
    this.#note('wrong', 0, digits.slice(0, 8))
    this.#wrongCodes++
    if (this.#wrongCodes < WRONG_CODES) return 'wrong'
    // After the lockout it takes five wrong codes again. The fifth one leaves two records, "wrong"
    // and "locked".
    this.#wrongCodes = 0
    this.#lockedUntil = worldTime() + LOCKED_MS
    return this.#note('locked', 0)
  }

  open(publicKey: Uint8Array, code: number): Outcome | 'unknown keypad' {
    if (!this.#obeys(publicKey)) return 'unknown keypad'
    this.#wrongCodes = 0
    this.#hub.openByKeypad(keyIdOf(publicKey))
    return this.#note('opened', code)
  }

  /**
   * A keypad's key stands in the hub's key list like a phone's; one that isn't listed has no
   * rights.
   */
  #obeys = (publicKey: Uint8Array) => ((this.#hub.list.keys.get(keyIdOf(publicKey)) ?? 0) & SCOPE.door) !== 0

  /**
   * Seconds, with the start included and the end not: from 1000 until 2000 lets 1000 in and 2000
   * not. An end of 0 means no end. While the clock is not set, only codes without any limit work.
   */
  #isTimeFor({ from, until }: Code) {
    const { clockOffset } = this.#hub
    if (from === 0 && until === 0) return true
    if (clockOffset === null) return false
    const now = (worldTime() + clockOffset) / 1000
    return now >= from && (until === 0 || now < until)
  }

  #note<O extends Outcome>(outcome: O, code: number, digits = ''): O {
    if (!this.isLogOff && can(this.#hub.firmware, 'keypads')) {
      const { clockOffset } = this.#hub
      // A record made before the clock is set carries the time 0.
      const at = clockOffset === null ? 0 : Math.floor((worldTime() + clockOffset) / 1000)
      this.log.push(writeLogRecord({ seq: this.log.length + 1, outcome, at, code, digits }))
    }
    this.#hub.reported.emit()
    return outcome
  }

  // ── What phones and the server do ─────────────────────────────────────────

  readonly tables = {
    keypads: (bytes: Uint8Array) => {
      const table = can(this.#hub.firmware, 'keypads') ? readKeypadTable(bytes) : undefined
      if (!table) return 'unreadable keypad table'
      if (this.keepsTable || table.version < this.table.version)
        return `keypad table ${table.version} after ${this.table.version}`
      // A lockout ends early only when the table's count of releases has risen, say from 2 to 3;
      // the same table sent again leaves it.
      if (table.releases > this.table.releases) this.#lockedUntil = 0
      this.table = table
      // A clock not yet set takes the table's time of issue as now; one already set is left alone.
      this.#hub.clockOffset ??= table.issuedAt * 1000 - worldTime()
      return undefined
    },
  }

  characteristics(): Record<string, Characteristic> {
    if (!can(this.#hub.firmware, 'keypads')) return {}
    return {
      [GATT.keypadLog]: {
        write: (value, link) => {
          const from = new DataView(value.buffer, value.byteOffset, value.byteLength).getUint32(0)
          // Phones name a record by its number, so 5 becomes index 4, and 0 starts at the first
          // record, too.
          this.#cursors.set(link, Math.max(0, from - 1))
        },
        read: link => {
          // Without a write before it, a first read starts at the log's end and gives an empty
          // value.
          const from = this.#cursors.get(link) ?? this.log.length
          this.#cursors.set(link, from + RECORDS_PER_READ)
          return Uint8Array.from(this.log.slice(from, from + RECORDS_PER_READ).flatMap(record => [...record]))
        },
      },
    }
  }

  info(): Record<string, string> {
    if (!can(this.#hub.firmware, 'keypads')) return {}
    // Bit 0 is a set clock, bit 1 a lockout, bit 2 a log that is off: set and locked out gives 3.
    const flags =
      Number(this.#hub.clockOffset !== null) | (Number(this.isLockedOut) << 1) | (Number(this.isLogOff) << 2)
    return { k: [this.table.version, this.log.length, flags].join('.') }
  }

  rows(): Row[] {
    const use = (on: boolean) => {
      this.keepsTable = on
    }
    return this.table.version > 0
      ? [{ name: 'Keypads', controls: [{ label: 'Takes no new codes', value: this.keepsTable, use }] }]
      : []
  }

  linkClosed(link: DeviceLink) {
    this.#cursors.delete(link)
  }
}
