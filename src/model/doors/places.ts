import type { TextKey } from '@/i18n/dictionaries/dictionary'
import type { Endpoint, EndpointKind } from '../records/endpoint'

export type EndpointPlace = 'building' | 'home' | 'parking' | 'shop' | 'window'

/** The choices for a door, and for a spot that only a sensor watches, in the order shown. */
export const DOOR_PLACES = ['building', 'home', 'parking', 'shop'] as const satisfies EndpointPlace[]
export const SPOT_PLACES = [
  'home',
  'building',
  'shop',
  'parking',
  'window',
] as const satisfies EndpointPlace[]

export const PLACE_LABEL = {
  building: 'place.building',
  home: 'place.home',
  parking: 'place.parking',
  shop: 'place.shop',
  window: 'place.window',
} as const satisfies Record<EndpointPlace, TextKey>

export const PLACE_ICON = {
  building: 'business-outline',
  home: 'home-outline',
  parking: 'car-outline',
  shop: 'storefront-outline',
  window: 'grid-outline',
} as const satisfies Record<EndpointPlace, string>

/** Marks a spot that only a sensor watches; no hub knows this opcode. */
export const SENSOR_SPOT_ACTION = 20

/** What the place rules read of an endpoint. */
type Placed = Pick<Endpoint, 'kind' | 'place'> & { action?: number }

export function isPlace(value: unknown): value is EndpointPlace {
  return typeof value === 'string' && Object.hasOwn(PLACE_LABEL, value)
}

export function isSensorSpot(endpoint: Placed): boolean {
  return endpoint.kind === 'sensor' && endpoint.action === SENSOR_SPOT_ACTION
}

const IN_THE_PARKING: EndpointKind[] = ['parking', 'car', 'ac', 'sensor']

function defaultPlace(endpoint: Placed): EndpointPlace {
  if (isSensorSpot(endpoint)) return 'home'
  return IN_THE_PARKING.includes(endpoint.kind) ? 'parking' : 'building'
}

export function placeOf(endpoint: Placed): EndpointPlace {
  return isPlace(endpoint.place) ? endpoint.place : defaultPlace(endpoint)
}

export function hasOwnPlace(endpoint: Placed): boolean {
  return placeOf(endpoint) !== defaultPlace(endpoint)
}

/** The family of the built-in tile picture. */
export function artFamily(endpoint: Placed): 'car' | 'ac' | 'garage' | 'door' {
  if (endpoint.kind === 'car' || endpoint.kind === 'ac') return endpoint.kind
  const place = placeOf(endpoint)
  return place === 'parking' || place === 'shop' ? 'garage' : 'door'
}

/** The icon that tells where an endpoint is; none where its picture already says it. */
export function placeGlyph(endpoint: Placed): (typeof PLACE_ICON)[EndpointPlace] | undefined {
  if (endpoint.kind === 'car' || endpoint.kind === 'ac') return undefined
  const place = placeOf(endpoint)
  if (place === 'building' || (place === 'parking' && !isSensorSpot(endpoint))) return undefined
  return PLACE_ICON[place]
}
