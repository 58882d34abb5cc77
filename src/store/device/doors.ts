import type { ServerDoor } from '@/model/door-state/door-observation'
import type { ByHub } from '@/model/records/module'
import type { Slice } from './slice'

export interface DoorsState {
  serverDoor: ByHub<ServerDoor>
}

export interface DoorsActions {
  pollDoors(): Promise<void>
}

/** Where the doors stand as the server tells it. */
export const doors: Slice<DoorsState, DoorsActions> = {
  initial: { serverDoor: {} },
  actions: () => ({
    pollDoors: async () => {},
  }),
}
