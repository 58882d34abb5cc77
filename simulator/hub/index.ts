import { verify } from 'node:crypto'
import { readPublicKey } from '../public-key.ts'
import { type Characteristic, type DeviceLink, Peripheral } from '../radio.ts'
import {
  type HoursTable,
  type KeyList,
  keyIdOf,
  type ListFormat,
  readHoursTable,
  readKeyList,
  SCOPE,
  withinHours,
} from '../tables.ts'
import { type Command, type OutputCommand, readCommand, readPayload, VERDICT } from './commands.ts'
import { can } from './firmware.ts'
import { GATT } from './gatt.ts'
import { type Door, doorValue, infoText, type Network } from './status.ts'
import { type ReceivedTable, TableInbox } from './tables.ts'

export { VERDICT } from './commands.ts'

/** One movement of an output: what the door did. */
export interface Pulse {
  /** 0 the main relay, 1 to 4 remote buttons, 10 and 11 car outputs, 12 the car's radio. */
  opcode: number
  ms: number
  at: number
  keyId: string
  /** The server, or the connection that the command came over. */
  over: 'server' | 'ble'
  radioCode?: number
}

export interface HubOptions {
  /** 8 hexadecimal digits. */
  id?: string
  /** 38 unless given; 0 is a legacy hub, which names no firmware and gives no verdicts. */
  firmware?: number
  claimed?: boolean
  /** Public keys that the hub's list holds from the start, with every right. */
  keys?: Uint8Array[]
}

const EVERY_SCOPE = SCOPE.door | SCOPE.garage | SCOPE.settings

/** Who asked for a nonce: a phone by its connection, or whoever the server names. */
type Asker = DeviceLink | string

export class Hub extends Peripheral {
  readonly id: string
  readonly name: string
  claimed: boolean
  firmware: number
  network: Network = 3

  /** Every movement of an output, oldest first. */
  readonly pulses: Pulse[] = []
  /** Every verdict given, oldest first. */
  readonly verdicts: number[] = []
  /** Why tables were not taken, oldest first. */
  readonly refusedTables: string[] = []
  /** Characteristics that this hub fails to offer, as after a broken update. */
  readonly missing = new Set<string>()
  readonly wifi = { network: '', password: '' }
  brokerPassword = ''

  list: KeyList & { format: ListFormat }
  hours: HoursTable = { version: 0, issuedAt: 0, entries: [] }
  /** Difference between the hub's clock and the true time; null while the clock is not set. */
  clockOffset: number | null = null

  #door: Door = {
    open: null,
    paired: false,
    candidate: false,
    releasing: false,
    batteryMv: 2950,
    sensorFirmware: 3,
  }
  #radioButtons = 0
  #boots = 1
  #commands = 0
  #bootedAt = Date.now()
  #busyUntil = 0
  readonly #forced: number[] = []
  readonly #nonces = new Map<Asker, Uint8Array>()
  readonly #answers = new Map<Asker, number>()
  readonly #inboxes = new Map<DeviceLink, TableInbox>()

  constructor({ id = '1a2b3c4d', firmware = 38, claimed = true, keys = [] }: HubOptions = {}) {
    super(`C0:DE:${id.toUpperCase().match(/../g)!.join(':')}`)
    this.id = id
    this.name = `Sorvand-${id}`
    this.firmware = firmware
    this.claimed = claimed
    const format = can(firmware, 'list 3') ? 3 : can(firmware, 'list 2') ? 2 : 1
    this.list = { version: 0, hoursRequired: 0, format, keys: new Map() }
    for (const key of keys) this.allow(key)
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

  get door(): Readonly<Door> {
    return this.#door
  }

  setDoor(change: Partial<Door>) {
    this.#door = { ...this.#door, ...change }
    this.#notifyDoor()
  }

  #notifyDoor() {
    if (can(this.firmware, 'door value'))
      this.notified.emit({ characteristic: GATT.door, value: doorValue(this.status) })
  }

  /** Whether the server can reach the hub. */
  get isOnline() {
    return this.network === 3
  }

  /** Power goes off and on: connections and nonces are gone, and the time unless the server tells it again. */
  restart() {
    const { rssi } = this
    this.rssi = null
    this.#nonces.clear()
    this.#boots++
    this.#bootedAt = Date.now()
    this.#busyUntil = 0
    if (!this.isOnline) this.clockOffset = null
    this.rssi = rssi
  }

  get status() {
    return {
      firmware: this.firmware,
      listVersion: this.list.version,
      listFormat: this.list.format,
      keys: this.list.keys.size,
      boots: this.#boots,
      commands: this.#commands,
      lastVerdict: VERDICT.accepted,
      uptimeSeconds: Math.floor((Date.now() - this.#bootedAt) / 1000),
      door: this.#door,
      network: this.network,
      hoursVersion: this.hours.version,
      clockSet: this.clockOffset !== null,
      radioButtons: this.#radioButtons,
    }
  }

  // ── Commands ──────────────────────────────────────────────────────────────

  /** A new nonce each time; it counts for one payload of the same asker. */
  freshNonce(asker: Asker = 'server'): Uint8Array {
    const nonce = crypto.getRandomValues(new Uint8Array(16))
    this.#nonces.set(asker, nonce)
    return nonce
  }

  /** Judges a signed payload, does what it asks and answers the verdict. */
  receive(payload: Uint8Array, asker: Asker = 'server'): number {
    const nonce = this.#nonces.get(asker)
    this.#nonces.delete(asker)
    const verdict = this.#forced.shift() ?? this.#judge(payload, nonce, asker)
    this.verdicts.push(verdict)
    return verdict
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
    const command = readCommand(signed.command, this.firmware)
    if (!command) return VERDICT.malformed
    if (!(scope & scopeOf(command))) return VERDICT.notAllowed
    if (command.kind !== 'output') return this.#configure(command)

    const hours = this.hours.entries.find(entry => entry.keyId === keyId && entry.opcode === command.opcode)
    if (hours && this.clockOffset === null) return VERDICT.noClock
    if (hours && !withinHours(hours.ranges, Date.now() + this.clockOffset!)) return VERDICT.outsideHours
    if (Date.now() < this.#busyUntil) return VERDICT.busy
    this.#move(command, keyId, typeof asker === 'string' ? 'server' : 'ble')
    return VERDICT.accepted
  }

  #move({ opcode, pulses, busyMs, radioCode }: OutputCommand, keyId: string, over: Pulse['over']) {
    const now = Date.now()
    this.#busyUntil = now + busyMs
    for (const { ms, after } of pulses)
      this.pulses.push({ opcode, ms, at: now + after, keyId, over, ...(radioCode && { radioCode }) })
    if (opcode === 12) return
    this.#commands++
    this.#notifyDoor()
  }

  #configure(command: Exclude<Command, OutputCommand>): number {
    switch (command.kind) {
      case 'pair sensor':
        if (!this.#door.candidate) return VERDICT.sensorSearching
        this.setDoor({ paired: true, candidate: false, open: false })
        break
      case 'release sensor':
        if (!this.#door.paired) break
        this.setDoor({ releasing: true })
        return VERDICT.releasePending
      case 'wifi':
        Object.assign(this.wifi, { network: command.network, password: command.password })
        this.network = command.network ? 3 : 0
        break
      case 'broker':
        this.brokerPassword = command.password
        break
      case 'radio button': {
        const bit = 1 << (command.button - 1)
        this.#radioButtons = command.code ? this.#radioButtons | bit : this.#radioButtons & ~bit
      }
    }
    return VERDICT.accepted
  }

  // ── Tables ────────────────────────────────────────────────────────────────

  /** Takes a table or leaves the one that it has; the info text tells which. */
  takeTable({ kind, bytes }: ReceivedTable) {
    const refusal = kind === 'hours' ? this.#takeHours(bytes) : this.#takeList(kind, bytes)
    if (refusal) this.refusedTables.push(refusal)
  }

  #takeList(format: ListFormat, bytes: Uint8Array) {
    const newest = can(this.firmware, 'list 3') ? 3 : can(this.firmware, 'list 2') ? 2 : 1
    if (format > newest || (newest === 3 && format < 3)) return `list ${format} on firmware ${this.firmware}`
    const list = readKeyList(bytes, format)
    if (!list) return `unreadable list ${format}`
    if (list.version < this.list.version) return `list ${list.version} after ${this.list.version}`
    const needsHours = can(this.firmware, 'hours') && this.hours.version < list.hoursRequired
    if (needsHours && !onlyRemoves(list, this.list)) return `list without hours table ${list.hoursRequired}`
    this.list = { ...list, format }
    return undefined
  }

  #takeHours(bytes: Uint8Array) {
    if (!can(this.firmware, 'hours')) return `hours table on firmware ${this.firmware}`
    const hours = readHoursTable(bytes)
    if (!hours) return 'unreadable hours table'
    if (hours.version < this.hours.version) return `hours table ${hours.version} after ${this.hours.version}`
    this.hours = hours
    this.clockOffset ??= hours.issuedAt * 1000 - Date.now()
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
      [GATT.info]: { read: () => infoText(this.status) },
    }
    if (can(this.firmware, 'verdicts'))
      characteristics[GATT.result] = { read: link => Uint8Array.of(this.#answers.get(link) ?? 0) }
    if (can(this.firmware, 'door value'))
      characteristics[GATT.door] = { read: () => doorValue(this.status), notifies: true }
    for (const uuid of this.missing) delete characteristics[uuid]
    return { [GATT.service]: characteristics }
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
  }
}

function isSigned(signature: Uint8Array, message: Uint8Array, publicKey: Uint8Array) {
  const key = readPublicKey(publicKey)
  return key !== undefined && verify('sha256', message, { key, dsaEncoding: 'ieee-p1363' }, signature)
}

const scopeOf = (command: Command) => {
  if (command.kind !== 'output') return SCOPE.settings
  return command.opcode >= 1 && command.opcode <= 4 ? SCOPE.garage : SCOPE.door
}

/** Such a list may come before its hours table: it gives nobody more than the one before. */
const onlyRemoves = (list: KeyList, held: KeyList) =>
  [...list.keys].every(([id, scope]) => (scope & ~(held.keys.get(id) ?? 0)) === 0)
