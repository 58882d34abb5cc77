import { p256 } from '@noble/curves/nist.js'
import { worldTime } from './clock.ts'
import { uuid } from './hub/gatt.ts'
import {
  ackOf,
  keypadIdOf,
  type Outcome,
  type PinBlob,
  printOf,
  proofOf,
  readPinBlob,
} from './keypad-tables.ts'
import { type Characteristic, type DeviceLink, Peripheral } from './radio.ts'
import type { Row } from './thing.ts'

const KEYS = [...'123456789A0#']
const LIGHT_MS = 1500

/** What a keypad asks of the hub that it belongs to. */
export interface KeypadHub {
  keypads: {
    /** The hub looks for the code in its own table. */
    enter(publicKey: Uint8Array, digits: string): Outcome | 'unknown keypad'
    /** The keypad has found the code in its table. */
    open(publicKey: Uint8Array, code: number): Outcome | 'unknown keypad'
  }
}

/** Hangs beside a door. Firmware 2 takes no codes, 3 checks them itself, and from 4 on the hub does. */
export class Keypad extends Peripheral {
  readonly id: string
  readonly name: string
  readonly manufacturerData = null
  readonly maxLinks = 1
  readonly publicKey: Uint8Array
  firmware: number
  pins: PinBlob | undefined
  /** Difference between its clock and the true time; null while the clock is not set. */
  clockOffset: number | null = null
  /** What its last code led to; "proof" after the one that shows whose keypad it is. */
  answer: Outcome | 'unknown keypad' | 'no hub' | 'proof' | undefined
  lastAct: { what: string; at: number; ms: number } | undefined
  readonly #hubs: ReadonlyMap<string, KeypadHub>
  readonly #inboxes = new Map<DeviceLink, Uint8Array>()
  #typed = ''
  #proof: Uint8Array = new Uint8Array()

  constructor(hubs: ReadonlyMap<string, KeypadHub>, firmware = 4) {
    const publicKey = p256.getPublicKey(p256.utils.randomSecretKey(), false)
    const id = keypadIdOf(publicKey)
    super(`C0:DF:${id.match(/../g)!.join(':')}`)
    this.publicKey = publicKey
    this.id = id
    this.name = `Zemi-KP-${id}`
    this.#hubs = hubs
    this.firmware = firmware
  }

  // ── For tests and the world's page ────────────────────────────────────────

  /** "#" ends a code. */
  press(key: string) {
    if (key !== '#') {
      this.#typed += key
      return
    }
    const typed = this.#typed
    this.#typed = ''
    this.answer = typed.startsWith('A') ? this.#prove(typed.slice(1)) : this.#enter(typed)
    this.lastAct = { what: this.answer, at: worldTime(), ms: LIGHT_MS }
  }

  /** Answers what came of it. */
  type(code: string) {
    for (const key of `${code}#`) this.press(key)
    return this.answer
  }

  /** Power goes off and on: the time is gone, the codes stay. */
  cutPower() {
    const { rssi } = this
    this.rssi = null
    this.clockOffset = null
    this.#typed = ''
    this.#proof = new Uint8Array()
    this.rssi = rssi
  }

  override rows(): Row[] {
    return [
      {
        name: 'Keys',
        says: '•'.repeat(this.#typed.length),
        controls: KEYS.map(key => ({ label: key, use: () => this.press(key) })),
      },
      { name: 'Power', controls: [{ label: 'Restart', use: () => this.cutPower() }] },
    ]
  }

  // ── Codes ─────────────────────────────────────────────────────────────────

  #prove(code: string) {
    this.#proof = proofOf(code, this.publicKey)
    return 'proof' as const
  }

  #enter(digits: string) {
    const hub = this.#hubs.get(this.pins?.hubId.toLowerCase() ?? '')
    if (!hub) return 'no hub'
    if (this.firmware >= 4) return hub.keypads.enter(this.publicKey, digits)
    const code = this.pins?.codes.find(({ print }) => print === printOf(digits))
    if (!code) return 'wrong'
    const isTimed = code.from > 0 || code.until > 0
    const now = this.clockOffset === null ? undefined : (worldTime() + this.clockOffset) / 1000
    const isTime = now !== undefined && now >= code.from && (code.until === 0 || now < code.until)
    return isTimed && !isTime ? 'inactive' : hub.keypads.open(this.publicKey, code.id)
  }

  // ── Radio ─────────────────────────────────────────────────────────────────

  get services() {
    const { firmware, pins, publicKey } = this
    const characteristics: Record<string, Characteristic> = {
      [uuid('0102')]: { read: () => new TextEncoder().encode(this.#info()) },
      [uuid('0103')]: { read: () => publicKey },
    }
    if (firmware >= 3) {
      characteristics[uuid('0104')] = { write: (chunk, link) => this.#write(chunk, link) }
      characteristics[uuid('0105')] = { read: () => this.#proof }
    }
    if (firmware === 3)
      characteristics[uuid('0106')] = {
        read: () => (pins ? ackOf(pins.version, publicKey) : new Uint8Array()),
      }
    return { [uuid('0101')]: characteristics }
  }

  #info() {
    const { pins, clockOffset } = this
    const time = Math.floor((worldTime() + (clockOffset ?? 0)) / 1000)
    return [
      'KP',
      `f${this.firmware}`,
      this.id,
      `v${pins?.version ?? 0}`,
      `n${pins?.codes.length ?? 0}`,
      ...(pins ? [`l${pins.hubId}`] : []),
      ...(clockOffset === null ? ['t0', 'c0'] : [`t${time}`, 'c1']),
    ].join('|')
  }

  /** Tag, offset and whole length stand before each piece. */
  #write(chunk: Uint8Array, link: DeviceLink) {
    const view = new DataView(chunk.buffer, chunk.byteOffset, chunk.byteLength)
    if (chunk[0] !== 5) return
    const [offset, length] = [view.getUint16(1), view.getUint16(3)]
    const received = offset === 0 ? new Uint8Array() : this.#inboxes.get(link)
    if (received?.length !== offset) return
    const table = Uint8Array.from([...received, ...chunk.subarray(5)])
    this.#inboxes.set(link, table)
    const pins = table.length === length ? readPinBlob(table) : undefined
    if (pins?.keypadId !== this.id || pins.version < (this.pins?.version ?? 0)) return
    this.pins = pins
    this.clockOffset = pins.issuedAt * 1000 - worldTime()
  }

  override linkClosed(link: DeviceLink) {
    this.#inboxes.delete(link)
  }
}
