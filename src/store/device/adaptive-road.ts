import type { Slice } from './slice'
import type { UnlockOptions, UnlockOutcome } from './unlock-types'

export interface AdaptiveRoadActions {
  _adaptiveUnlock(moduleId: string, options?: UnlockOptions): Promise<UnlockOutcome>
}

/** Chooses between the two roads. */
export const adaptiveRoad: Slice<object, AdaptiveRoadActions> = {
  initial: {},
  actions: () => ({
    _adaptiveUnlock: async () => 'not-sent',
  }),
}
