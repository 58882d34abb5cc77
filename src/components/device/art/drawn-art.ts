import type { DoorObservation } from '@/model/door-state/door-observation'
import { isLastKnown } from '@/model/door-state/door-observation'
import { type DoorPosition, endpointPosition, hasDoorContact } from '@/model/door-state/door-position'
import type { DoorStyle } from '@/model/doors/door-styles'
import { artFamily } from '@/model/doors/places'
import type { Endpoint } from '@/model/records/endpoint'

export type DoorArtKind = 'door' | 'garage'

/** A line drawing for a door, in place of its picture. */
export interface DrawnArt {
  kind: DoorArtKind
  style?: DoorStyle
  position: DoorPosition
  /** The position is no live reading. */
  dimmed: boolean
  /** Shows what the door looks like, not where it stands. */
  still?: true
}

export type DrawnEndpoint = Pick<Endpoint, 'kind' | 'action' | 'place' | 'doorContact' | 'style' | 'imageUrl'>

const keepsPicture = ({ imageUrl, kind }: DrawnEndpoint) => !!imageUrl || kind === 'car' || kind === 'ac'

/** The plain drawing of a door that a sensor watches. */
export function doorArtKind(
  endpoint: DrawnEndpoint,
  observation: DoorObservation | undefined,
): DoorArtKind | undefined {
  if (keepsPicture(endpoint) || !hasDoorContact(endpoint) || !observation?.paired) return undefined
  return artFamily(endpoint) === 'garage' ? 'garage' : 'door'
}

export function drawnDoor(
  endpoint: DrawnEndpoint,
  observation: DoorObservation | undefined,
  now: number,
): Pick<DrawnArt, 'position' | 'dimmed'> {
  const { position } = endpointPosition(endpoint, observation, now)
  return { position, dimmed: position === 'unknown' || isLastKnown(observation, now) }
}

/** How an endpoint is drawn; none when it shows its picture. */
export function drawnArt(
  endpoint: DrawnEndpoint,
  observation: DoorObservation | undefined,
  now: number,
): DrawnArt | undefined {
  const { style } = endpoint
  const kind = doorArtKind(endpoint, observation)
  if (kind) return { kind: style ? 'door' : kind, style, ...drawnDoor(endpoint, observation, now) }
  if (!style || keepsPicture(endpoint)) return undefined
  return { kind: 'door', style, position: 'closed', dimmed: false, still: true }
}
