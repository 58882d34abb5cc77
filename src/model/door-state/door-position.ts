import type { TextKey } from '@/i18n/dictionaries/dictionary'
import { MAIN_RELAY_ACTION } from '@/protocol/commands'
import type { Endpoint } from '../records/endpoint'
import type { Module } from '../records/module'
import type { DoorObservation } from './door-observation'

/** A live door reading is current for this long. */
export const POSITION_FRESH_MS = 65_000

export type DoorPosition = 'open' | 'closed' | 'unknown'

export interface EndpointPositionInfo {
  position: DoorPosition
  source?: 'contact'
  observedAt?: number
}

/** Whether the hub's door sensor watches this endpoint: unless linked elsewhere, it watches the relay door. */
export function hasDoorContact(endpoint: Pick<Endpoint, 'doorContact' | 'action'>): boolean {
  return endpoint.doorContact ?? endpoint.action === MAIN_RELAY_ACTION
}

/** The hub with its door sensor linked to that endpoint, or to none. */
export function withSensorLink(module: Module, sensorEndpointId: number | undefined): Module {
  const endpoints = module.endpoints.map(endpoint => ({
    ...endpoint,
    doorContact: sensorEndpointId === undefined ? undefined : endpoint.endpointId === sensorEndpointId,
  }))
  return { ...module, sensorEndpointId, endpoints }
}

/** Where the door stands by its sensor. An old reading counts too, unless `requireLive`. */
export function endpointPosition(
  endpoint: Pick<Endpoint, 'doorContact' | 'action'>,
  reading: DoorObservation | undefined,
  now: number,
  requireLive = false,
): EndpointPositionInfo {
  if (!hasDoorContact(endpoint) || !reading) return { position: 'unknown' }
  const { open, paired, silent, live, observedAt } = reading
  const info = observedAt === undefined ? {} : ({ source: 'contact', observedAt } as const)
  const fresh = observedAt !== undefined && now >= observedAt && now - observedAt < POSITION_FRESH_MS
  const known = paired && !silent && open != null && (!requireLive || (live && fresh))
  return { position: known ? (open ? 'open' : 'closed') : 'unknown', ...info }
}

export function isEndpointSecure(
  endpoint: Endpoint,
  reading: DoorObservation | undefined,
  now: number,
): boolean {
  return endpointPosition(endpoint, reading, now).position === 'closed'
}

/** The text for the state of a door; none for a door that no sensor watches. */
export function endpointStateKey(
  module: Module,
  endpoint: Endpoint,
  reading: DoorObservation | undefined,
  now: number,
  requireLive = false,
): TextKey | undefined {
  if (module.needsSetup) return 'home.needsSetup'
  const { position } = endpointPosition(endpoint, reading, now, requireLive)
  if (position !== 'unknown') return `door.${position}`
  if (!hasDoorContact(endpoint) || !reading?.paired) return undefined
  return reading.pending && !reading.silent ? 'door.checking' : 'door.unknown'
}
