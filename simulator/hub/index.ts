import { randomBytes, verify } from 'node:crypto'
import { worldTime } from '../clock.ts'
import { Door } from '../door.ts'
import { readPublicKey } from '../public-key.ts'
import { type Characteristic, type DeviceLink, Peripheral } from '../radio.ts'
import type { RemoteCall } from '../remotes.ts'
import { Signal } from '../signal.ts'
import {
  EVERY_SCOPE,
  type HoursTable,
  type KeyList,
  keyIdOf,
  type ListFormat,
  RESET_VERSION,
  readHoursTable,
  readKeyList,
  withinHours,
} from '../tables.ts'
import type { Row } from '../thing.ts'
import { OPEN_DOOR, readPayload, VERDICT } from './commands.ts'
import { can } from './firmware.ts'
import { GATT } from './gatt.ts'
import { Keypads } from './keypads.ts'
import { Network } from './network.ts'
import { nameOfOutput, Outputs, type Pulse, showPulse } from './outputs.ts'
import type { Part } from './part.ts'
import { RadioButtons } from './radio-buttons.ts'
import { DoorSensor, type DoorState } from './sensor.ts'
import { type ReceivedTable, TableInbox } from './tables.ts'
import { SensorUpdates, Updates } from './updates.ts'

export interface HubOptions {
  /** 8 hexadecimal digits. */
  id?: string
  /** 38 unless given; 0 is a legacy hub, which names no firmware and gives no verdicts. */
  firmware?: number
  claimed?: boolean
  /** Whether it is in a Wi-Fi network; a hub that nobody has claimed never was. */
  online?: boolean
  /** Public keys that the hub's list holds from the start, with every right. */
  keys?: Uint8Array[]
  /** What its outputs lead to; else an entrance with an electric lock, and a gate that knows none of its buttons. */
  doors?: Door[]
}

export const newHubId = () => randomBytes(4).toString('hex')

/** What the command counter counts: relays and remote buttons. */
const COUNTED = [0, 1, 2, 3, 4, 10, 11]

/** A hub has run for some days when somebody first meets it. */
const DAYS_UP_MS = 4 * 86_400_000

const PULSES_SHOWN = 5

/** Why a hub has started. */
const POWER_ON = 1
const POWER_DIP = 9

/** Who asked for a nonce: a phone by its connection, or whoever the server names. */
type Asker = DeviceLink | string

/**
 * A hub judges signed commands by the keys and hours that it holds, and hands them to the part that carries them out.
 */
export class Hub extends Peripheral {
  readonly id: string
  readonly name: string
  claimed: boolean
  firmware: number

  /** The hub has something to tell the server, if it can. */
  readonly reported = new Signal()
  /** The radio codes that it sends to gates. */
  readonly sent = new Signal<RemoteCall>()
  readonly #parts: Part[] = []
  readonly outputs = this.#with(new Outputs(this))
  readonly sensor = this.#with(new DoorSensor(this))
  readonly network = this.#with(new Network(this))
  readonly radioButtons = this.#with(new RadioButtons(this))
  readonly keypads = this.#with(new Keypads(this))
  readonly updates = this.#with(new Updates(this))
  readonly sensorUpdates = this.#with(new SensorUpdates(this))

  readonly doors: Door[]

  /** Every movement of an output, oldest first. */
  readonly pulses: Pulse[] = []
  /** Every verdict given, oldest first. */
  readonly verdicts: number[] = []
  /** Why tables were not taken, oldest first. */
  readonly refusedTables: string[] = []
  /** Characteristics that this hub fails to offer, as after a broken update. */
  readonly missing = new Set<string>()
  /** Whoever asks for a nonce makes the one before worthless, also another's. Else everybody has their own. */
  hasOneNonce = true

  list: KeyList & { format: ListFormat }
  hours: HoursTable = { version: 0, issuedAt: 0, entries: [] }
  /** Difference between the hub's clock and the true time; null while the clock is not set. */
  clockOffset: number | null = null
  /** Commands for outputs since the hub started, refused ones too. */
  commands = { count: 0, lastVerdict: 0 }

  /** How it was connected when its power went. */
  #networkBefore: Network['state'] | undefined
  #boots = 1
  /** Of this start and the one before. */
  #bootReasons: [number, number] = [POWER_ON, POWER_ON]
  #startedAt = performance.now() - DAYS_UP_MS
  readonly #forced: number[] = []
  readonly #nonces = new Map<Asker, Uint8Array>()
  readonly #answers = new Map<Asker, number>()
  readonly #inboxes = new Map<DeviceLink, TableInbox>()

  constructor({
    id = '1a2b3c4d',
    firmware = 38,
    claimed = true,
    online = claimed,
    keys = [],
    doors = [new Door('Entrance'), new Door('Gate', {})],
  }: HubOptions = {}) {
    super(`C0:DE:${id.toUpperCase().match(/../g)!.join(':')}`)
    this.id = id
    this.name = `Sorvand-${id}`
    this.firmware = firmware
    this.claimed = claimed
    this.list = { version: 0, hoursRequired: 0, format: this.#newestFormat, keys: new Map() }
    for (const key of keys) this.allow(key)
    this.doors = doors
    if (doors[0]) this.sensor.door = doors[0]
    if (online) this.network.state = 3
  }

  #with<P extends Part>(part: P): P {
    this.#parts.push(part)
    return part
  }

  // ── For tests, the server and the world's page ────────────────────────────

  /** Puts a key on the hub's list by hand. */
  allow(publicKey: Uint8Array, scope = EVERY_SCOPE) {
    this.list.keys.set(keyIdOf(publicKey), scope)
  }

  /** The next commands get these verdicts, whatever they are, and nothing moves. */
  answerWith(...verdicts: number[]) {
    this.#forced.push(...verdicts)
  }

  setDoor(change: Partial<DoorState>) {
    this.sensor.change(change)
  }

  get lastAct() {
    const pulse = this.pulses.at(-1)
    return pulse && { ...pulse, what: nameOfOutput(pulse.opcode) }
  }

  override rows(): Row[] {
    return [
      {
        name: 'Power',
        controls: [
          { label: 'On', value: this.hasPower, use: (on: boolean) => this.setPower(on) },
          { label: 'Restart', use: () => this.restart() },
          { label: 'Dip', use: () => this.restart(POWER_DIP) },
        ],
      },
      ...this.#parts.flatMap(part => part.rows?.() ?? []),
      ...this.doors.flatMap(door => door.rows()),
      ...this.pulses.slice(-PULSES_SHOWN).reverse().map(showPulse),
    ]
  }

  /** Whether the server can reach the hub. */
  get isOnline() {
    return this.network.state === 3 && can(this.firmware, 'network')
  }

  get uptimeMs() {
    return performance.now() - this.#startedAt
  }

  get hasPower() {
    return this.#networkBefore === undefined
  }

  /** Without power a hub is neither heard nor online, and hears nothing itself. */
  setPower(on: boolean) {
    if (on === this.hasPower) return
    const before = this.#networkBefore
    this.#networkBefore = on ? undefined : this.network.state
    this.network.state = before ?? 2
    this.moved.emit()
    if (on) this.restart()
  }

  override get rssi() {
    return this.hasPower ? super.rssi : null
  }

  override set rssi(value) {
    super.rssi = value
  }

  /** Power goes off and on: connections and nonces are gone, and the time unless the server tells it again. */
  restart(reason = POWER_ON) {
    const { rssi } = this
    this.rssi = null
    this.#nonces.clear()
    this.#boots++
    this.#bootReasons = [reason, this.#bootReasons[0]]
    this.#startedAt = performance.now()
    this.commands = { count: 0, lastVerdict: 0 }
    if (!this.isOnline) this.clockOffset = null
    for (const part of this.#parts) part.restarted?.()
    this.rssi = rssi
    this.reported.emit()
  }

  // ── Commands ──────────────────────────────────────────────────────────────

  /** A new nonce each time; it counts for one payload. */
  freshNonce(asker: Asker = 'server'): Uint8Array {
    const nonce = crypto.getRandomValues(new Uint8Array(16))
    this.#nonces.set(this.#holder(asker), nonce)
    return nonce
  }

  #holder = (asker: Asker) => (this.hasOneNonce ? 'everybody' : asker)

  /** Judges a signed payload, does what it asks and answers the verdict. */
  receive(payload: Uint8Array, asker: Asker = 'server'): number {
    const nonce = this.#nonces.get(this.#holder(asker))
    this.#nonces.delete(this.#holder(asker))
    const verdict = this.#forced.shift() ?? this.#judge(payload, nonce, asker)
    this.verdicts.push(verdict)
    if (COUNTED.includes(readPayload(payload)?.command[0] ?? 0)) this.#count(verdict)
    return verdict
  }

  #count(lastVerdict: number) {
    this.commands = { count: this.commands.count + 1, lastVerdict }
    this.sensor.notify()
  }

  /** A keypad has let somebody in. */
  openByKeypad(keyId: string) {
    this.#count(this.outputs.commands[0]!(OPEN_DOOR)!.run({ keyId, over: 'keypad' }))
  }

  #judge(payload: Uint8Array, nonce: Uint8Array | undefined, asker: Asker): number {
    const signed = readPayload(payload)
    if (!signed) return VERDICT.malformed
    if (!nonce) return VERDICT.staleNonce
    const { publicKey, signature } = signed
    const message = Uint8Array.from([...nonce, ...signed.command])
    if (!isSigned(signature, message, publicKey)) return VERDICT.badSignature

    const keyId = keyIdOf(publicKey)
    const scope = this.list.keys.get(keyId)
    if (!scope) return VERDICT.unknownKey
    const bytes = signed.command.length ? signed.command : OPEN_DOOR
    const command = this.#read(bytes, signed.command.length === 0)
    if (!command) return VERDICT.malformed
    if (!(scope & command.right)) return VERDICT.notAllowed

    const hours = this.hours.entries.find(entry => entry.keyId === keyId && entry.opcode === bytes[0])
    if (hours && this.clockOffset === null) return VERDICT.noClock
    if (hours && !withinHours(hours.ranges, worldTime() + this.clockOffset!)) return VERDICT.outsideHours
    return command.run({ keyId, over: typeof asker === 'string' ? 'server' : 'ble' })
  }

  /** A legacy hub knows no command but the one that goes without saying. */
  #read(bytes: Uint8Array, isImplied: boolean) {
    if (!isImplied && !can(this.firmware, 'verdicts')) return undefined
    const reader = this.#parts.map(part => part.commands?.[bytes[0]!]).find(Boolean)
    return reader?.(bytes)
  }

  // ── Tables ────────────────────────────────────────────────────────────────

  /** Takes a table or leaves the one that it has; the info text tells which. */
  takeTable({ kind, bytes }: ReceivedTable) {
    const refusal = this.#take(kind, bytes)
    if (refusal) this.refusedTables.push(refusal)
  }

  #take(kind: ReceivedTable['kind'], bytes: Uint8Array) {
    if (kind === 'hours') return this.#takeHours(bytes)
    if (typeof kind === 'number') return this.#takeList(kind, bytes)
    const take = this.#parts.map(part => part.tables?.[kind]).find(Boolean)
    return take ? take(bytes) : `table of ${kind}`
  }

  get #newestFormat(): ListFormat {
    return can(this.firmware, 'list 3') ? 3 : can(this.firmware, 'list 2') ? 2 : 1
  }

  #takeList(format: ListFormat, bytes: Uint8Array) {
    const newest = this.#newestFormat
    if (format > newest || (newest === 3 && format < 3)) return `list ${format} on firmware ${this.firmware}`
    const list = readKeyList(bytes, format)
    if (!list) return `unreadable list ${format}`
    if (list.version >= RESET_VERSION) {
      this.list = { version: 0, hoursRequired: 0, format, keys: new Map() }
      this.hours = { version: 0, issuedAt: 0, entries: [] }
      this.claimed = false
      for (const part of this.#parts) part.removed?.()
      return undefined
    }
    if (list.version < this.list.version) return `list ${list.version} after ${this.list.version}`
    const needsHours = can(this.firmware, 'hours') && this.hours.version < list.hoursRequired
    if (needsHours && !onlyRemoves(list, this.list)) return `list without hours table ${list.hoursRequired}`
    this.list = { ...list, format }
    this.claimed = list.keys.size > 0
    return undefined
  }

  #takeHours(bytes: Uint8Array) {
    if (!can(this.firmware, 'hours')) return `hours table on firmware ${this.firmware}`
    const hours = readHoursTable(bytes)
    if (!hours) return 'unreadable hours table'
    if (hours.version < this.hours.version) return `hours table ${hours.version} after ${this.hours.version}`
    this.hours = hours
    this.clockOffset ??= hours.issuedAt * 1000 - worldTime()
    return undefined
  }

  // ── Radio ─────────────────────────────────────────────────────────────────

  get manufacturerData() {
    return Uint8Array.of(0xff, 0xff, Number(this.claimed))
  }

  get maxLinks() {
    return can(this.firmware, 'several links') ? 3 : 1
  }

  get services() {
    const characteristics: Record<string, Characteristic> = {
      [GATT.nonce]: { read: link => this.freshNonce(link) },
      [GATT.unlock]: { write: (payload, link) => void this.#answers.set(link, this.receive(payload, link)) },
      [GATT.tables]: { write: (value, link) => this.#writeTable(value, link) },
      [GATT.info]: { read: () => this.#infoText() },
    }
    if (can(this.firmware, 'verdicts'))
      characteristics[GATT.result] = { read: link => Uint8Array.of(this.#answers.get(link) ?? 0) }
    for (const part of this.#parts) Object.assign(characteristics, part.characteristics?.())
    for (const uuid of this.missing) delete characteristics[uuid]
    return { [GATT.service]: characteristics }
  }

  /** Fields by letter. The list's version stands first: a reader passes over it at the end of the text. */
  #infoText(): Uint8Array {
    const { firmware, hours, list } = this
    // A hub that can answer has run for a second.
    const uptime = Math.max(1, Math.floor(this.uptimeMs / 1000))
    const fields: Record<string, string | number> = {
      v: list.version,
      ...(can(firmware, 'verdicts') && { f: firmware, u: uptime }),
      ...(can(firmware, 'list 3') && { a: list.format }),
      // The last start: its reason and the one before, how long the hub had run, its free memory, a count.
      ...(can(firmware, 'door value') && {
        b: this.#boots,
        j: this.commands.count,
        r: `${this.#bootReasons.join('.')}.86400.181204.0`,
      }),
      ...(can(firmware, 'hours') && { t: `${hours.version}.${Number(this.clockOffset !== null)}` }),
      ...Object.assign({}, ...this.#parts.map(part => part.info?.())),
      n: list.keys.size,
    }
    const text = Object.entries(fields).map(([letter, value]) => `|${letter}${value}`)
    return new TextEncoder().encode(text.join(''))
  }

  #writeTable(value: Uint8Array, link: DeviceLink) {
    const inbox = this.#inboxes.get(link) ?? new TableInbox()
    this.#inboxes.set(link, inbox)
    const table = inbox.write(value)
    if (table) this.takeTable(table)
  }

  override linkClosed(link: DeviceLink) {
    this.#nonces.delete(link)
    this.#answers.delete(link)
    this.#inboxes.delete(link)
    for (const part of this.#parts) part.linkClosed?.(link)
  }
}

function isSigned(signature: Uint8Array, message: Uint8Array, publicKey: Uint8Array) {
  const key = readPublicKey(publicKey)
  return key !== undefined && verify('sha256', message, { key, dsaEncoding: 'ieee-p1363' }, signature)
}

/** Such a list may come before its hours table: it gives nobody more than the one before. */
const onlyRemoves = (list: KeyList, held: KeyList) =>
  [...list.keys].every(([id, scope]) => (scope & ~(held.keys.get(id) ?? 0)) === 0)
