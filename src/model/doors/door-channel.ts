import { isRemoteAction, MAIN_RELAY_ACTION } from '@/protocol/lock-protocol'
import type { Endpoint } from '../records/endpoint'

/** How a hub drives a door: by its relay, by a remote button, or in some way that opens none. */
export type DoorChannel = 'relay' | 'remote' | 'other'

type Output = Pick<Endpoint, 'kind' | 'action'>

export function doorChannel({ kind, action }: Output): DoorChannel {
  if (kind === 'entrance' && action === MAIN_RELAY_ACTION) return 'relay'
  return kind === 'parking' && isRemoteAction(action) ? 'remote' : 'other'
}

/**
 * Whether holding its control, a widget or a tag may operate the output. An air conditioner can share the number of
 * the relay that opens the building: it has no such control.
 */
export const hasHold = (output: Output) => output.kind === 'car' || doorChannel(output) !== 'other'
