import { MAIN_RELAY_ACTION, type RemoteAction } from '@/protocol/commands'
import type { Endpoint } from '../records/endpoint'
import type { Module } from '../records/module'
import { actionsTaken, isRemoteGate } from './door-buttons'
import { isSensorSpot } from './places'

/** How a hub drives a door: by its relay, by a remote button, or in some way that opens none. */
export type DoorChannel = 'relay' | 'remote' | 'other'

type Output = Pick<Endpoint, 'kind' | 'action'>

export const REMOTE_BUTTONS = [1, 2, 3, 4] as const satisfies RemoteAction[]

/** How remote buttons 1 to 4 are marked. */
export const BUTTON_LETTERS = ['A', 'B', 'C', 'D'] as const

/** The door that a hub opens when nobody names another: on arrival, over a link, from a widget. */
export const isMainDoor = ({ kind, action }: Output) => kind === 'entrance' && action === MAIN_RELAY_ACTION

export function doorChannel(output: Output): DoorChannel {
  if (isMainDoor(output)) return 'relay'
  return isRemoteGate(output) ? 'remote' : 'other'
}

/**
 * Whether holding its control, a widget or a tag may operate the output. An air conditioner can share the number of
 * the relay that opens the building: it has no such control.
 */
export const hasHold = (output: Output) => output.kind === 'car' || doorChannel(output) !== 'other'

export const remoteLetter = (action: number): string => BUTTON_LETTERS[action - 1] ?? ''

/**
 * The doors and other outputs that the server keeps, the wired one first. A hub without any shows one or two that the app
 * has made up.
 */
export const storedDoors = (endpoints: Endpoint[]): Endpoint[] =>
  endpoints
    .filter(endpoint => endpoint.endpointId > 0 && !isSensorSpot(endpoint))
    .sort((a, b) => a.action - b.action)

/** Who may name, add and set up a hub's doors. One that nobody has set up yet waits for whoever comes first. */
export const canEditDoors = ({ bleEnabled, myRole, needsSetup }: Module) =>
  bleEnabled && (myRole === 'owner' || needsSetup)

/** The doors that a person can try. */
export const readyDoors = (endpoints: Endpoint[]): Endpoint[] =>
  storedDoors(endpoints).filter(door => doorChannel(door) !== 'other')

/** Those whose receiver has not learned the hub's button yet. */
export const doorsNeedingPairing = (endpoints: Endpoint[]): Endpoint[] =>
  endpoints.filter(endpoint => doorChannel(endpoint) === 'remote' && !endpoint.parkingSetup)

type NewDoor = { kind: 'entrance'; action: 0 } | { kind: 'parking'; action: RemoteAction }

/** The output for a new door: none when all are in use. The hub of a car takes no doors. */
export function pickNewDoorChannel(
  endpoints: Endpoint[],
  channel: Exclude<DoorChannel, 'other'>,
): NewDoor | undefined {
  if (endpoints.some(({ kind }) => kind === 'car')) return undefined
  const stored = storedDoors(endpoints)
  if (channel === 'relay') {
    const isTaken = stored.some(({ action }) => action === MAIN_RELAY_ACTION)
    return isTaken ? undefined : { kind: 'entrance', action: MAIN_RELAY_ACTION }
  }
  const taken = actionsTaken(stored)
  const action = REMOTE_BUTTONS.find(button => !taken.has(button))
  return action && { kind: 'parking', action }
}

export const doorChannelAvailability = (endpoints: Endpoint[]) => ({
  relay: pickNewDoorChannel(endpoints, 'relay') !== undefined,
  remote: pickNewDoorChannel(endpoints, 'remote') !== undefined,
})
