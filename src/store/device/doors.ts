import type { DoorObservation, ServerDoor } from '@/model/door-state/door-observation'
import type { ByHub } from '@/model/records/module'
import type { DoorReading } from '@/protocol/lock-protocol'
import type { Slice } from './slice'

export interface DoorsState {
  /** Doors as this phone saw them. */
  deviceDoor: ByHub<DoorObservation>
  serverDoor: ByHub<ServerDoor>
}

export interface DoorsActions {
  pollDoors(): Promise<void>
  /** A reading, or null when the live feed of that hub has stopped. */
  _onDoorSeen(hubId: string, reading: DoorReading | null, live: boolean): void
  /** Home is shown: the doors of sensors are awaited again. */
  expectDoorRefresh(): void
}

/** Where the doors stand: seen by the phone and told by the server. */
export const doors: Slice<DoorsState, DoorsActions> = {
  initial: { deviceDoor: {}, serverDoor: {} },
  actions: () => ({
    pollDoors: async () => {},
    _onDoorSeen: () => {},
    expectDoorRefresh: () => {},
  }),
}
