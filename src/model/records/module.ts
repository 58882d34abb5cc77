import type { ResolvedHours } from '../access-hours/types'
import type { Endpoint, EndpointKind } from './endpoint'
import type { GrantRole } from './person'

/** One hub as the signed-in user sees it. */
export interface Module {
  /** The server's id as text: the key of every map by module, and of routes. */
  id: string
  /** The server's id, for request paths. */
  deviceId: number
  /** The hub id that the radio shows; compared without regard to case. */
  canonicalId: string
  name: string
  room: string
  type?: string
  houseId?: number
  /** Only those the user may operate. */
  endpoints: Endpoint[]
  /** The kinds of the hub's other endpoints, for rules that ask what the hub has, not what the user may. */
  hiddenKinds: EndpointKind[]
  locked: boolean
  firmware?: string
  primary: boolean
  needsSetup: boolean
  myRole?: GrantRole
  myCanDoor: boolean
  myCanGarage: boolean
  myCanManageSettings: boolean
  myCanInvite: boolean
  myHours?: ResolvedHours
  /** Absent on hubs that can't hold hours. */
  hoursVersion?: number | null
  myAlarmOutside: boolean
  /** The server keeps a key list for this hub, so phones can open it. */
  bleEnabled: boolean
  /** Of the server's key list. */
  allowlistVersion?: number
  garage?: GarageConfig
  sensorEndpointId?: number
  sensorLastHeardAt?: number
  sensorFwVersion?: number
  sensorCheckedAt?: number
  doorPulseMs?: number
  unlockCooldownSecs?: number
  configData?: Record<string, unknown>
  serialNumber?: string
  hardwareVersion?: string
  wifiSsid?: string
  lastSeen?: string
  lastHeartbeat?: string
  /** Null when the server keeps no keypad table for the hub, absent when it did not say. */
  keypadTableVersion?: number | null
  /** Set by the device store: the garage of a hub without endpoint records was left closed. */
  garageLocked?: boolean
  /** Set by the device store: which endpoints were left open by their last command. */
  openEndpointKeys?: Record<string, boolean>
}

/** Garage settings of hubs without endpoint records. */
export interface GarageConfig {
  enabled?: boolean
  pulseMs?: number
  /** Index 0 to 3; the remote button is one higher. */
  openBtn?: number
  closeBtn?: number | null
  /** 0 is off. */
  autoCloseSecs?: number
}

/** A hub id in lower case: the radio, the server and the phone's storage write it in letter cases of their own. */
export type HubKey = string & { readonly names: 'hub' }

/** What hubs and phones said of a hub. Maps by `Module.id` are plain records instead. */
export type ByHub<T> = Record<HubKey, T>

export const hubKeyOf = (hubId: string) => hubId.toLowerCase() as HubKey

export const hubKey = ({ canonicalId }: Pick<Module, 'canonicalId'>) => hubKeyOf(canonicalId)
