import type { Characteristic, DeviceLink } from '../radio.ts'
import { arrivedVersion, unpack } from '../releases.ts'
import { can } from './firmware.ts'
import { GATT } from './gatt.ts'
import type { Hub } from './index.ts'
import type { Part } from './part.ts'

const BEGIN = 1
const END = 2
const BEGIN_PACKED = 4

interface Status {
  state: number
  /** Why the hub refuses. */
  error: number
}

interface Arrival {
  link: DeviceLink
  manifest: Uint8Array
  isPacked: boolean
  bytes: number[]
}

/** A pair of characteristics through which a phone brings new firmware. */
abstract class ImagePort implements Part {
  protected readonly hub: Hub
  readonly #control: string
  readonly #data: string
  protected status: Status = { state: 0, error: 0 }
  protected arrival: Arrival | undefined
  /** The next images are refused with these errors. */
  readonly refusals: number[] = []

  constructor(hub: Hub, control: string, data: string) {
    this.hub = hub
    this.#control = control
    this.#data = data
  }

  characteristics(): Record<string, Characteristic> {
    return {
      [this.#control]: {
        read: () => this.#statusValue(),
        write: (value, link) => this.#obey(value[0]!, value.slice(1), link),
      },
      [this.#data]: {
        bulk: true,
        write: (value, link) => {
          if (this.arrival?.link === link) this.arrival.bytes.push(...value)
        },
      },
    }
  }

  #obey(opcode: number, manifest: Uint8Array, link: DeviceLink) {
    const { arrival } = this
    if (opcode === BEGIN || opcode === BEGIN_PACKED) {
      const next = { link, manifest, isPacked: opcode === BEGIN_PACKED, bytes: [] }
      this.status = this.begin(next, this.refusals.shift())
      this.arrival = this.status.error ? undefined : next
      return
    }
    this.arrival = undefined
    this.status = opcode === END && arrival ? this.end(arrival) : { state: 0, error: 0 }
  }

  #statusValue() {
    const { state, error } = this.look()
    const value = new Uint8Array(6)
    value.set([state, error])
    new DataView(value.buffer).setUint32(2, this.arrival?.bytes.length ?? 0)
    return value
  }

  protected look() {
    return this.status
  }

  protected abstract begin(arrival: Arrival, refusal?: number): Status
  protected abstract end(arrival: Arrival): Status

  linkClosed(link: DeviceLink) {
    if (this.arrival?.link === link) this.arrival = undefined
  }
}

const UPDATE_ERROR = { wrongImage: 6, busy: 10, brokenPacking: 12, needsRaw: 13 }

/** The phone can still ask how it went; then the hub is silent while it starts. */
const RESTART_AFTER_MS = 500
const STARTING_MS = 4000

/** The hub's own firmware. */
export class Updates extends ImagePort {
  /** The next firmware doesn't start, and the hub comes back with what it had. */
  fallsBack = false

  constructor(hub: Hub) {
    super(hub, GATT.update, GATT.updateData)
  }

  protected begin({ link, isPacked }: Arrival, refusal?: number): Status {
    const isBusy = this.arrival !== undefined && this.arrival.link !== link
    const needsRaw = isPacked && !can(this.hub.firmware, 'packed updates')
    const error = refusal ?? (isBusy ? UPDATE_ERROR.busy : needsRaw ? UPDATE_ERROR.needsRaw : 0)
    return { state: error ? 0 : 1, error }
  }

  protected end({ manifest, isPacked, bytes }: Arrival): Status {
    const arrived = Uint8Array.from(bytes)
    const image = isPacked ? unpack(arrived) : arrived
    if (!image) return { state: 0, error: UPDATE_ERROR.brokenPacking }
    const version = arrivedVersion(manifest, image)
    if (version === undefined) return { state: 0, error: UPDATE_ERROR.wrongImage }
    setTimeout(() => this.#start(version), RESTART_AFTER_MS)
    return { state: 2, error: 0 }
  }

  #start(version: number) {
    const { rssi } = this.hub
    this.hub.rssi = null
    setTimeout(() => {
      if (!this.fallsBack) this.hub.firmware = version
      this.fallsBack = false
      this.hub.rssi = rssi
      this.hub.restart()
    }, STARTING_MS)
  }
}

const WAITING = 1
const STREAMING = 2
const DONE = 3
const REJECTED = 4
const SENSOR_IS_NEWER = 2

/** The door sensor's firmware, which the hub passes on once the sensor wakes: it sleeps until the door moves. */
export class SensorUpdates extends ImagePort {
  #doorAtStart: boolean | null = null

  constructor(hub: Hub) {
    super(hub, GATT.sensorUpdate, GATT.sensorUpdateData)
  }

  protected begin({ manifest }: Arrival, refusal?: number): Status {
    const { open, sensorFirmware } = this.hub.sensor.state
    this.#doorAtStart = open
    const error = refusal ?? (manifest[1]! < sensorFirmware ? SENSOR_IS_NEWER : 0)
    return { state: error ? REJECTED : WAITING, error }
  }

  protected override look() {
    if (this.status.state === WAITING && this.hub.sensor.state.open !== this.#doorAtStart)
      this.status = { state: STREAMING, error: 0 }
    return this.status
  }

  protected end({ manifest, bytes }: Arrival): Status {
    const sensorFirmware = arrivedVersion(manifest, Uint8Array.from(bytes))
    if (sensorFirmware === undefined) return { state: REJECTED, error: UPDATE_ERROR.wrongImage }
    this.hub.sensor.change({ sensorFirmware })
    return { state: DONE, error: 0 }
  }
}
