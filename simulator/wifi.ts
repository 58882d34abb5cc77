import type { Row } from './thing.ts'

/** What a phone hears of a network. */
export interface HeardNetwork {
  ssid: string
  rssi: number
  secure: boolean
  /** Can be joined on 2.4 GHz. */
  band24: boolean
}

/** A Wi-Fi network of the neighbourhood. */
export class WifiNetwork {
  readonly name: string
  /** None for an open one. */
  password: string | undefined
  band24 = true
  /** In dBm; null where it isn't heard. */
  rssi: number | null = -55
  rssiAtHub: number | null = -58
  /** Its router gives devices an address. */
  givesAddresses = true
  hasInternet = true
  /** Its internet leads to the server, too. */
  reachesServer = true

  constructor(name: string, password?: string, change: Partial<WifiNetwork> = {}) {
    this.name = name
    this.password = password
    Object.assign(this, change)
  }

  get heard(): HeardNetwork[] {
    const { name: ssid, rssi, password, band24 } = this
    return rssi === null ? [] : [{ ssid, rssi, secure: password !== undefined, band24 }]
  }

  /** At which stage a hub fails here, and the code that it gives; none when it gets through to the server. */
  failureOf(password: string): [stage: number, code: number] | undefined {
    if (this.rssiAtHub === null || !this.band24) return [1, 201]
    if (this.password !== undefined && password !== this.password) return [1, 15]
    if (!this.givesAddresses) return [2, 0]
    if (!this.hasInternet) return [3, 0]
    return this.reachesServer ? undefined : [4, 0]
  }

  /** `tell` lets those that are in the network know. */
  row(tell: () => void): Row {
    const use = (on: boolean) => {
      this.hasInternet = on
      tell()
    }
    return {
      name: `Wi-Fi “${this.name}”`,
      says: this.password === undefined ? 'open' : `password ${this.password}`,
      controls: [{ label: 'Internet', value: this.hasInternet, use }],
    }
  }
}

/** The network that the family's phones and hubs are in comes first. */
export const familyNetworks = () => [
  new WifiNetwork('Yas-Home', 'yas-alley-12'),
  new WifiNetwork('Neighbour', 'not-yours-34', { rssi: -78, rssiAtHub: -82 }),
  new WifiNetwork('Café', undefined, { rssi: -72, rssiAtHub: -75 }),
  new WifiNetwork('Yas-Home-5G', 'yas-alley-12', { band24: false }),
]
