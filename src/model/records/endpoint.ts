import type { EndpointAction, RemoteAction } from '@/protocol/commands'
import type { DoorButton } from '../doors/door-buttons'
import type { DoorStyle } from '../doors/door-styles'
import type { EndpointPlace } from '../doors/places'

export type EndpointKind = 'entrance' | 'parking' | 'car' | 'ac' | 'sensor'

/** One door or other output of a hub, or a spot that its sensor watches. */
export interface Endpoint {
  /** The endpoint key: module id, ":" and `endpointId` ("door" or "garage" on hubs without endpoint records). */
  id: string
  moduleId: string
  /** The server's id; negative for the two doors of a hub without endpoint records. */
  endpointId: number
  kind: EndpointKind
  /** What the user reads, in the app's language. */
  label: string
  /** The label as the server keeps it. */
  storedLabel: string
  /** The opcode that operates it. */
  action: EndpointAction
  order: number
  config?: EndpointConfig
  /** Only when the user chose one; `placeOf` knows the default. */
  place?: EndpointPlace
  buttons?: DoorButton[]
  style?: DoorStyle
  imageUrl?: string
  parkingSetup?: ParkingSetupRecord
  actuationRevision?: number
  /** Whether the hub's sensor watches this door; absent when unknown, see `hasDoorContact`. */
  doorContact?: boolean
  autoClose?: AutoCloseInfo
}

export interface EndpointConfig {
  pulseMs?: number
  closeAction?: RemoteAction
  autoCloseSecs?: number
  rf?: CarRfCodes
}

/**
 * Hexadecimal radio codes of a car output and their bit period in µs. Only for those who may open the car: whoever reads
 * them can go on opening it with a remote of their own.
 */
export interface CarRfCodes {
  unlock?: string
  lock?: string
  t?: number
}

export interface AutoCloseInfo {
  available: boolean
  eligible: boolean
  reason?: string
  enabled: boolean
  secs?: number
  /** The user keeps the door open for now. */
  holding: boolean
  keyOnLock: boolean
  lastMissed?: MissedClose
}

export interface MissedClose {
  at: string
  reason: string
}

/** A receiver that learned the hub's remote button, confirmed by the user's test. */
export interface ParkingSetupRecord {
  profileId: string
  profileRevision: number
  action: number
  mappingRevision: number
  confirmedAt: string
  method: 'user_test'
}
