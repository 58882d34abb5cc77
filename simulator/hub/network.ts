import { worldTime } from '../clock.ts'
import { SCOPE } from '../tables.ts'
import type { Row } from '../thing.ts'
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

  readonly commands = {
    [SET_WIFI]: (bytes: Uint8Array) =>
      worldTime() < this.#settledAt
        ? undefined
        : this.#configures(bytes, readWifi(bytes), wifi => this.#join(wifi)),
    [SET_BROKER]: (bytes: Uint8Array) =>
      this.#configures(bytes, readBrokerPassword(bytes), password => {
        this.brokerPassword = password
        this.#settledAt = worldTime() + this.settlesMs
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
    this.wifi = wifi
    this.state = wifi.name ? 3 : 0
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
    return [{ name: 'Wi-Fi', controls: [{ label: 'Online', value: this.state === 3, use }] }]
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
