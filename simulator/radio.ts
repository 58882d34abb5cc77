import type { BleCharacteristic } from '@/platform/contract'
import { fromBase64, toBase64 } from './bytes.ts'
import { RadioError, type WorldEvent, type WorldPort } from './link.ts'
import { Signal } from './signal.ts'
import type { Row, Thing } from './thing.ts'

const ADVERTISING_MS = 200
/** The longest value that a characteristic can hold. */
const MAX_VALUE = 512
/** What the headers of a write or a notification take of the MTU. */
const ATT_HEADER = 3
const DEFAULT_MTU = 23

/** How long each operation takes, in milliseconds; "bulk" is a write without response. */
export const LINK_TIMES = {
  none: { connect: 0, discover: 0, request: 0, bulk: 0 },
  realistic: { connect: 450, discover: 350, request: 30, bulk: 8 },
}

/** One open connection, as the device sees it. */
export interface DeviceLink {
  readonly number: number
}

export interface Characteristic {
  read?(link: DeviceLink): Uint8Array
  write?(value: Uint8Array, link: DeviceLink): void
  /** Writes without response are for bulk data only. */
  bulk?: boolean
  notifies?: boolean
}

/** A device in reach of the phones. What it can do stands in `services`: service, then characteristic by UUID. */
export abstract class Peripheral implements Thing {
  readonly address: string
  abstract readonly id: string
  abstract readonly services: Record<string, Record<string, Characteristic>>
  abstract readonly name: string
  abstract readonly manufacturerData: Uint8Array | null
  /** Connections that it can hold at once; a device without a free one neither advertises nor answers. */
  abstract readonly maxLinks: number
  readonly maxMtu: number = 517

  /** Tells phones that asked for it the new value of a characteristic. */
  readonly notified = new Signal<{ characteristic: string; value: Uint8Array }>()
  readonly moved = new Signal()
  #rssi: number | null = -60

  constructor(address: string) {
    this.address = address
  }

  /** How strongly phones hear the device; null when it is out of reach or has no power. */
  get rssi() {
    return this.#rssi
  }

  set rssi(value: number | null) {
    this.#rssi = value
    this.moved.emit()
  }

  linkClosed(_link: DeviceLink) {}

  rows(): Row[] {
    return []
  }
}

interface Link extends DeviceLink {
  device: Peripheral
  mtu: number
  /** Ends when it has carried all requests so far. */
  carried: Promise<void>
  notifying: Set<string>
  close(): void
}

/** The air between phones and devices. */
export class Radio {
  times = LINK_TIMES.none
  /** Real signals waver by some 6 dB up and down, also when nobody moves. */
  waverDb = 0
  readonly #devices = new Map<string, Peripheral>()
  readonly #links = new Map<number, Link>()
  readonly #changed = new Signal()
  #nextLink = 1

  add(device: Peripheral) {
    this.#devices.set(device.address, device)
    device.moved.subscribe(() => {
      if (device.rssi === null) this.dropLinks(device)
      this.#changed.emit()
    })
    this.#changed.emit()
  }

  /** Every connection of the device is lost, as when it restarts. */
  dropLinks(device: Peripheral) {
    for (const link of this.#linksOf(device)) link.close()
  }

  rows(): Row[] {
    const waver = (on: boolean) => {
      this.waverDb = on ? 6 : 0
    }
    const slow = (on: boolean) => {
      this.times = on ? LINK_TIMES.realistic : LINK_TIMES.none
    }
    const controls = [
      { label: 'As slow as real', value: this.times !== LINK_TIMES.none, use: slow },
      { label: 'Signals waver', value: this.waverDb > 0, use: waver },
    ]
    return [{ name: 'Bluetooth', controls }]
  }

  #hear({ rssi }: Peripheral) {
    return Math.round((rssi ?? 0) + (Math.random() * 2 - 1) * this.waverDb)
  }

  isConnected = (device: Peripheral) => this.#linksOf(device).length > 0

  #linksOf(device: Peripheral) {
    return [...this.#links.values()].filter(link => link.device === device)
  }

  #isFree = (device: Peripheral | undefined): device is Peripheral =>
    device !== undefined && device.rssi !== null && this.#linksOf(device).length < device.maxLinks

  /** A connection carries one request after the other. */
  async #carry(link: Link, ms = this.times.request) {
    if (ms === 0) return
    link.carried = link.carried.then(() => new Promise(resolve => setTimeout(resolve, ms)))
    await link.carried
  }

  /** A phone comes into reach. */
  join(tell: (event: WorldEvent) => void): Omit<WorldPort, 'networks'> {
    const own = new Map<number, Link>()
    let scan: ReturnType<typeof setInterval> | undefined
    let hasLeft = false

    const advertise = () => {
      for (const device of this.#devices.values()) {
        if (!this.#isFree(device)) continue
        const { address: id, name, manufacturerData } = device
        const rssi = this.#hear(device)
        const data = manufacturerData && toBase64(manufacturerData)
        const advertisement = { id, localName: name, name, manufacturerData: data, rssi }
        tell({ type: 'advertisement', advertisement, services: Object.keys(device.services) })
      }
    }

    const setScanning = async (on: boolean) => {
      clearInterval(scan)
      const started = on ? setInterval(advertise, ADVERTISING_MS) : undefined
      scan = started
      await null // the app's own start of the scan ends first
      if (on && scan === started) advertise()
    }

    const freeDevice = (address: string) =>
      new Promise<Peripheral>(resolve => {
        const look = () => {
          const device = this.#devices.get(address)
          if (!this.#isFree(device)) return
          stop()
          resolve(device)
        }
        const stop = this.#changed.subscribe(look)
        look()
      })

    const open = (device: Peripheral, mtu: number): Link => {
      const stopNotices = device.notified.subscribe(({ characteristic, value }) => {
        if (!link.notifying.has(characteristic)) return
        const sent = toBase64(value.subarray(0, link.mtu - ATT_HEADER))
        tell({ type: 'value', link: link.number, characteristic, value: sent })
      })
      const link: Link = {
        number: this.#nextLink++,
        device,
        mtu: Math.min(mtu, device.maxMtu),
        carried: Promise.resolve(),
        notifying: new Set(),
        close: () => {
          if (!own.delete(link.number)) return
          this.#links.delete(link.number)
          stopNotices()
          device.linkClosed(link)
          tell({ type: 'disconnected', link: link.number })
          this.#changed.emit()
        },
      }
      own.set(link.number, link)
      this.#links.set(link.number, link)
      return link
    }

    const openLink = (number: number) => {
      const link = own.get(number)
      if (!link) throw new RadioError(201, 'Device was disconnected')
      return link
    }

    /** Finds the characteristic once the request has travelled; a link can end meanwhile. */
    const reach = async (number: number, service: string, uuid: string, ms = this.times.request) => {
      await this.#carry(openLink(number), ms)
      const link = openLink(number)
      const characteristic = link.device.services[service.toLowerCase()]?.[uuid.toLowerCase()]
      if (!characteristic) throw new RadioError(404, `Characteristic ${uuid} not found`)
      return { link, characteristic }
    }

    return {
      setScanning,
      connect: async (address, mtu) => {
        if (this.times.connect) await new Promise(resolve => setTimeout(resolve, this.times.connect))
        const device = await freeDevice(address)
        if (hasLeft) throw new RadioError(200, 'The phone has left')
        const link = open(device, mtu)
        return { link: link.number, name: device.name, mtu: link.mtu }
      },
      disconnect: async number => own.get(number)?.close(),
      discover: async number => {
        await this.#carry(openLink(number), this.times.discover)
        openLink(number)
      },
      requestMtu: async (number, mtu) => {
        await this.#carry(openLink(number))
        const link = openLink(number)
        link.mtu = Math.max(DEFAULT_MTU, Math.min(mtu, link.device.maxMtu))
        return link.mtu
      },
      characteristics: async (number, service) => {
        const found = openLink(number).device.services[service.toLowerCase()]
        if (!found) throw new RadioError(302, `Service ${service} not found`)
        return Object.entries(found).map(([uuid, characteristic]) => describe(uuid, characteristic))
      },
      read: async (number, service, uuid) => {
        const { link, characteristic } = await reach(number, service, uuid)
        if (!characteristic.read) throw new RadioError(402, `Characteristic ${uuid} read failed`, 2)
        return toBase64(characteristic.read(link))
      },
      write: async (number, service, uuid, value, withResponse) => {
        const ms = withResponse ? this.times.request : this.times.bulk
        const { link, characteristic } = await reach(number, service, uuid, ms)
        const bytes = fromBase64(value)
        const room = withResponse ? MAX_VALUE : link.mtu - ATT_HEADER
        if (!characteristic.write || (!withResponse && !characteristic.bulk))
          throw new RadioError(401, `Characteristic ${uuid} write failed`, 3)
        if (bytes.length > room) throw new RadioError(401, `Characteristic ${uuid} write failed`, 13)
        characteristic.write(bytes, link)
      },
      setNotifying: async (number, service, uuid, on) => {
        const { link, characteristic } = await reach(number, service, uuid)
        if (!characteristic.notifies) throw new RadioError(403, `Characteristic ${uuid} notify change failed`)
        if (on) link.notifying.add(uuid.toLowerCase())
        else link.notifying.delete(uuid.toLowerCase())
      },
      rssi: async number => {
        await this.#carry(openLink(number))
        return this.#hear(openLink(number).device)
      },
      leave: async () => {
        hasLeft = true
        clearInterval(scan)
        for (const link of own.values()) link.close()
      },
    }
  }
}

const describe = (uuid: string, characteristic: Characteristic): BleCharacteristic => ({
  uuid,
  isReadable: characteristic.read !== undefined,
})
