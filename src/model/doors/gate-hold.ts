import { type DoorObservation, isFresh } from '../door-state/door-observation'
import { endpointPosition } from '../door-state/door-position'
import type { Endpoint } from '../records/endpoint'
import type { Module } from '../records/module'
import { closeAction } from './door-buttons'
import { isEndpointCommandActive } from './reachability'

/** The opcode that closes the door, where another than the opening one does. */
export const closingAction = (endpoint: Endpoint) => closeAction(endpoint) ?? endpoint.config?.closeAction

/**
 * Whether a current reading shows the door open; nothing where no sensor tells. It outlives its link for a moment, or
 * the word on the control would come and go where several hubs are near.
 */
export function isOpenNow(
  endpoint: Endpoint,
  door: DoorObservation | undefined,
  now: number,
): boolean | undefined {
  if (!door || door.lastKnown || !isFresh(door, now)) return undefined
  const { position } = endpointPosition(endpoint, door, now)
  return position === 'unknown' ? undefined : position === 'open'
}

/**
 * What a hold on the door's one control does. The word on the control follows the sensor, and so must the command;
 * only where the sensor doesn't tell, the last command decides. A gate with a single button always gets its button.
 */
export function holdKind(
  module: Module,
  endpoint: Endpoint,
  door: DoorObservation | undefined,
  now: number,
): 'open' | 'close' {
  if (closingAction(endpoint) === undefined) return 'open'
  return (isOpenNow(endpoint, door, now) ?? isEndpointCommandActive(module, endpoint)) ? 'close' : 'open'
}
