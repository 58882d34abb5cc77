import { worldTime } from '../clock.ts'
import { SCOPE } from '../tables.ts'
import type { Row } from '../thing.ts'
import type { WifiNetwork } from '../wifi.ts'
import { isPlain, text, VERDICT } from './commands.ts'
import { can } from './firmware.ts'
import type { Hub } from './index.ts'
import type { Command, Part } from './part.ts'

const SET_WIFI = 8
const SET_BROKER = 9
const LONGEST_NAME = 32
const LONGEST_WIFI_PASSWORD = 63
const LONGEST_BROKER_PASSWORD = 64
/** A connected hub tells the server so often that it is there. */
const HEARTBEAT_MS = 30_000

/** For a moment after new settings a hub still tells what it did before. */
const STARTS_MS = 1500
const JOINS_MS = 3000
const REACHES_MS = 2000
const GIVES_UP_MS = 6000
/** The server takes a new password only some seconds after it was made. */
const NEW_PASSWORD_MS = 3000
const OUT_OF_HEARING_MS = 8000

/** 0 not set up, 1 joining Wi-Fi, 2 without the server, 3 connected, 4 Wi-Fi off after power dips. */
export type NetworkState = 0 | 1 | 2 | 3 | 4

/** The hub's Wi-Fi and, over it, the server. */
export class Network implements Part {
  readonly #hub: Hub
  #state: NetworkState = 0
  #connectedAt = 0
  #lastHeartbeat: number | null = null
  wifi = { name: '', password: '' }
  brokerPassword = ''
  /** For so long after a new broker password the hub refuses a network. */
  settlesMs = 0
  #settledAt = 0
  /** How the last attempt to join a network went: phase, stage, code, failures, signal. */
  attempt = [2, 4, 0, 0, -58]
  /** Finds a network where the hub stands. */
  find = (_name: string): WifiNetwork | undefined => undefined
  /** The server refuses the hub until it has a new password. */
  isRefused = false
  /** Phones don't hear the hub while it joins a network. */
  joinsUnheard = false
  #joining: ReturnType<typeof setTimeout> | undefined

  constructor(hub: Hub) {
    this.#hub = hub
  }

  get state() {
    return this.#state
  }

  set state(state: NetworkState) {
    this.#lastHeartbeat = this.heartbeatAt
    if (state === 3 && this.#state !== 3) this.#connectedAt = worldTime()
    this.#state = state
    this.#hub.reported.emit()
  }

  /** When the server last heard that the hub is there. */
  get heartbeatAt() {
    if (this.#state !== 3) return this.#lastHeartbeat
    const beats = Math.floor((worldTime() - this.#connectedAt) / HEARTBEAT_MS)
    return this.#connectedAt + Math.max(0, beats) * HEARTBEAT_MS
  }

  /** Its network has lost the internet, or got it back. */
  noticeInternet({ name, hasInternet }: WifiNetwork) {
    const isIn = this.wifi.name === name && (this.#state === 2 || this.#state === 3)
    if (isIn) this.state = hasInternet ? 3 : 2
  }

  readonly commands = {
    [SET_WIFI]: (bytes: Uint8Array) =>
      worldTime() < this.#settledAt
        ? undefined
        : this.#configures(bytes, readWifi(bytes), wifi => this.#join(wifi)),
    [SET_BROKER]: (bytes: Uint8Array) =>
      this.#configures(bytes, readBrokerPassword(bytes), password => {
        this.brokerPassword = password
        this.#settledAt = worldTime() + this.settlesMs
        setTimeout(() => {
          this.isRefused = false
        }, NEW_PASSWORD_MS)
      }),
  }

  #configures<T>(bytes: Uint8Array, value: T | undefined, take: (value: T) => void): Command | undefined {
    if (value === undefined || !isPlain(bytes) || !can(this.#hub.firmware, 'network')) return undefined
    return {
      right: SCOPE.settings,
      run: () => {
        take(value)
        return VERDICT.accepted
      },
    }
  }

  #join(wifi: Network['wifi']) {
    const before = { wifi: this.wifi, state: this.#state }
    clearTimeout(this.#joining)
    this.wifi = wifi
    if (!wifi.name) {
      this.state = 0
      return
    }
    this.#later(STARTS_MS, () => this.#try(before))
  }

  #later(ms: number, step: () => void) {
    this.#joining = setTimeout(step, ms)
  }

  #vanish() {
    const { rssi } = this.#hub
    this.#hub.rssi = null
    setTimeout(() => {
      this.#hub.rssi = rssi
    }, OUT_OF_HEARING_MS)
  }

  #try(before: { wifi: Network['wifi']; state: NetworkState }) {
    if (this.joinsUnheard) this.#vanish()
    const network = this.find(this.wifi.name)
    const failure = network ? network.failureOf(this.wifi.password) : ([1, 201] as const)
    const rssi = network?.rssiAtHub ?? 0
    this.attempt = [1, 1, 0, 0, rssi]
    this.state = 1
    if (failure && failure[0] < 3) return this.#later(GIVES_UP_MS, () => this.#fail(failure, rssi, before))
    this.#later(JOINS_MS, () => {
      this.attempt = [1, 3, 0, 0, rssi]
      this.state = 2
      if (failure) this.#later(GIVES_UP_MS, () => this.#fail(failure, rssi, before))
      else this.#later(REACHES_MS, () => this.#reach(rssi))
    })
  }

  #reach(rssi: number) {
    this.attempt = [2, this.isRefused ? 5 : 4, 0, 0, rssi]
    if (this.isRefused) this.#later(1000, () => this.#reach(rssi))
    else this.state = 3
  }

  /** Older hubs try on and on; newer ones go back to the network that they had. */
  #fail([stage, code]: readonly [number, number], rssi: number, before: Pick<Network, 'wifi' | 'state'>) {
    if (!can(this.#hub.firmware, 'Wi-Fi attempts')) return
    this.attempt = [before.wifi.name ? 3 : 4, stage, code, 3, rssi]
    this.wifi = before.wifi
    this.state = before.wifi.name ? before.state : 0
  }

  removed() {
    this.brokerPassword = ''
    this.#join({ name: '', password: '' })
  }

  info() {
    const { firmware } = this.#hub
    return {
      ...(can(firmware, 'network') && { w: this.state }),
      ...(can(firmware, 'Wi-Fi attempts') && { x: this.attempt.join('.') }),
    }
  }

  rows(): Row[] {
    if (!can(this.#hub.firmware, 'network')) return []
    const use = (online: boolean) => {
      this.state = online ? 3 : 2
    }
    return [
      { name: 'Wi-Fi', says: this.wifi.name, controls: [{ label: 'Online', value: this.state === 3, use }] },
    ]
  }
}

function readWifi(bytes: Uint8Array): Network['wifi'] | undefined {
  if (bytes.length === 6) return { name: '', password: '' }
  const passwordAt = 7 + bytes[6]!
  const passwordLength = bytes.length - passwordAt
  if (bytes[6]! > LONGEST_NAME || passwordLength < 0 || passwordLength > LONGEST_WIFI_PASSWORD)
    return undefined
  return { name: text(bytes.subarray(7, passwordAt)), password: text(bytes.subarray(passwordAt)) }
}

const readBrokerPassword = (bytes: Uint8Array) =>
  bytes.length <= 6 + LONGEST_BROKER_PASSWORD ? text(bytes.subarray(6)) : undefined
