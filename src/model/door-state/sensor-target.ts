import { en } from '@/i18n/dictionaries/dictionary'
import { type EndpointPlace, isSensorSpot, PLACE_LABEL, placeOf } from '../doors/places'
import { placeTagOrdinal } from '../records/endpoint-labels'
import type { Module } from '../records/module'
import { hasDoorContact } from './door-position'
import { sensorEligibleEndpoints } from './sensor-hosts'

/** What a door sensor watches: a door of its hub, or a spot that the hub doesn't open, such as a window. */
export type SensorTarget = { kind: 'door'; endpointId: number } | SensorSpot

export interface SensorSpot {
  kind: 'spot'
  /** As typed; blank for one without a name. */
  label: string
  place: EndpointPlace
}

/** What the hub's sensor watches now, or would watch if nobody chose. */
export function currentSensorTarget(module: Module, fallbackId?: number): SensorTarget {
  const { endpoints, sensorEndpointId } = module
  const linked =
    sensorEndpointId === undefined
      ? undefined
      : endpoints.find(({ endpointId }) => endpointId === sensorEndpointId)
  if (linked && isSensorSpot(linked)) {
    const place = placeOf(linked)
    const isUnnamed = placeTagOrdinal(linked.storedLabel, place) !== undefined
    return { kind: 'spot', label: isUnnamed ? '' : linked.storedLabel, place }
  }
  const doors = sensorEligibleEndpoints(module)
  const endpointId =
    linked?.endpointId ?? doors.find(hasDoorContact)?.endpointId ?? fallbackId ?? doors[0]?.endpointId
  return endpointId === undefined ? { kind: 'spot', label: '', place: 'home' } : { kind: 'door', endpointId }
}

export function sameSensorTarget(a: SensorTarget, b: SensorTarget): boolean {
  if (a.kind === 'door' && b.kind === 'door') return a.endpointId === b.endpointId
  if (a.kind === 'spot' && b.kind === 'spot') return a.place === b.place && a.label.trim() === b.label.trim()
  return false
}

/** The name to store. One without a name gets the English word of its place, which each app shows in its language. */
export const spotLabel = ({ label, place }: SensorSpot): string => label.trim() || en[PLACE_LABEL[place]]
