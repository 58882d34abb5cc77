import { doorChannel } from '@/model/doors/door-channel'
import type { Endpoint } from '@/model/records/endpoint'
import type { UnlockOutcome } from '@/store/device/base/unlock-types'

/** One try of a door: it is opened, then the person says whether it did. */
export interface DoorTestState {
  phase: 'idle' | 'testing' | 'asked' | 'ok' | 'no'
  /** How often the door stayed shut. */
  tries: number
}

export type DoorTestEvent =
  | { type: 'start' }
  | { type: 'sent'; outcome: UnlockOutcome }
  | { type: 'answer'; opened: boolean }
  | { type: 'reset' }

export const UNTESTED: DoorTestState = { phase: 'idle', tries: 0 }

/** A gate can hurt somebody in its way; the release of an entryphone can't. */
export const needsSafetyLine = (door: Endpoint, tested: ReadonlySet<number>) =>
  doorChannel(door) === 'remote' && !tested.has(door.endpointId)

/** Whether the door may have moved, so that only a person can tell. */
export const isOpenAnswerExpected = (outcome: UnlockOutcome) =>
  outcome === 'accepted' || outcome === 'outcome-unknown'

/** An event that doesn't belong to the phase changes nothing. */
export function nextTestState(state: DoorTestState, event: DoorTestEvent): DoorTestState {
  const { phase, tries } = state
  if (event.type === 'reset') return UNTESTED
  if (event.type === 'start' && phase !== 'testing') return { phase: 'testing', tries }
  if (event.type === 'sent' && phase === 'testing')
    return { phase: isOpenAnswerExpected(event.outcome) ? 'asked' : 'idle', tries }
  if (event.type === 'answer' && phase === 'asked')
    return event.opened ? { phase: 'ok', tries } : { phase: 'no', tries: tries + 1 }
  return state
}
