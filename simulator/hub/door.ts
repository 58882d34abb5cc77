import type { Home } from '../home.ts'
import type { Characteristic } from '../radio.ts'
import { SCOPE } from '../tables.ts'
import { isPlain, VERDICT } from './commands.ts'
import { can } from './firmware.ts'
import { GATT } from './gatt.ts'
import type { Hub } from './index.ts'
import type { Command, Part } from './part.ts'

const PAIR = 5
const RELEASE = 6
const HOUR_MS = 3_600_000

/** What a hub knows of its door. */
export interface DoorState {
  /** Null while the hub can't tell. */
  open: boolean | null
  /** A door sensor belongs to the hub. */
  paired: boolean
  /** The hub hears a sensor that belongs to no hub. */
  candidate: boolean
  /** A release waits until the sensor has confirmed it. */
  releasing: boolean
  batteryMv: number
  sensorFirmware: number
}

/** The door and the sensor on it. */
export class DoorSensor implements Part {
  readonly #hub: Hub
  state: Readonly<DoorState> = {
    open: null,
    paired: false,
    candidate: false,
    releasing: false,
    batteryMv: 2950,
    sensorFirmware: 3,
  }
  /** What the hub has counted of its sensor; the epoch changes with every pairing. */
  readonly #seen = { frames: 0, opens: 0, epoch: 1, heardAt: performance.now() }
  /** Its sensor has sent nothing for so long; a sound one reports at least every hour. */
  silentMs: number | null = null

  constructor(hub: Hub) {
    this.#hub = hub
  }

  change(change: Partial<DoorState>) {
    if (change.paired && !this.state.paired) this.#seen.epoch++
    if (change.open && !this.state.open) this.#seen.opens++
    if ('open' in change) this.#hears()
    this.state = { ...this.state, ...change }
    this.notify()
    this.#hub.reported.emit()
  }

  #hears() {
    this.#seen.frames++
    this.#seen.heardAt = performance.now()
    this.silentMs = null
  }

  /** How long ago the hub last heard its sensor. */
  get heardAgeMs() {
    return this.silentMs ?? (performance.now() - this.#seen.heardAt) % HOUR_MS
  }

  notify() {
    if (can(this.#hub.firmware, 'door value'))
      this.#hub.notified.emit({ characteristic: GATT.door, value: this.#value() })
  }

  readonly commands = {
    [PAIR]: (bytes: Uint8Array) => configures(bytes, () => this.#pair()),
    [RELEASE]: (bytes: Uint8Array) => configures(bytes, () => this.#release()),
  }

  #pair() {
    if (!this.state.candidate) return VERDICT.sensorSearching
    this.change({ paired: true, candidate: false, open: false })
    return VERDICT.accepted
  }

  #release() {
    if (!this.state.paired) return VERDICT.accepted
    this.change({ releasing: true })
    return VERDICT.releasePending
  }

  characteristics(): Record<string, Characteristic> {
    if (!can(this.#hub.firmware, 'door value')) return {}
    return { [GATT.door]: { read: () => this.#value(), notifies: true } }
  }

  #value(): Uint8Array {
    const { firmware, commands } = this.#hub
    const { open, paired, candidate, releasing, batteryMv, sensorFirmware } = this.state
    const value = new Uint8Array(can(firmware, 'sensor statistics') ? 11 : 9)
    const view = new DataView(value.buffer)
    view.setUint8(0, open === null ? 2 : Number(open))
    view.setUint8(1, Number(paired) | (Number(candidate) << 1) | (Number(releasing) << 2))
    view.setUint16(2, paired ? batteryMv : 0)
    view.setUint32(4, commands.count)
    view.setUint8(8, commands.lastVerdict)
    if (value.length > 9) view.setUint16(9, paired ? sensorFirmware : 0)
    return value
  }

  info() {
    const { open, paired, batteryMv } = this.state
    const { firmware } = this.#hub
    const { frames, opens, epoch } = this.#seen
    const age = Math.floor(this.heardAgeMs / 1000)
    return {
      ...(can(firmware, 'door value') && open !== null && { d: Number(open) }),
      ...(can(firmware, 'sensor statistics') &&
        paired && { s: [frames, 0, 0, age, batteryMv, opens, 0, 0, 0, epoch].join('.') }),
    }
  }
}

const configures = (bytes: Uint8Array, run: Command['run']): Command | undefined =>
  isPlain(bytes) && bytes.length === 6 ? { right: SCOPE.settings, run } : undefined

export const hands = {
  moveDoor: ({ world }: Home, id: string, open: boolean) => world.hub(id).setDoor({ open }),
  /** As if its sensor had sent nothing since the morning; the next movement ends it, too. */
  silenceSensor: ({ world }: Home, id: string, silent: boolean) => {
    world.hub(id).door.silentMs = silent ? 8 * HOUR_MS : null
  },
}
