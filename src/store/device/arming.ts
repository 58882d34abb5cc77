import type { HoursRange } from '@/model/access-hours'
import type { Slice } from './slice'

export interface ArmingActions {
  /** Nothing on success, else why not: "failed" or the server's words. */
  setDoorArmed(moduleId: string, armed: boolean): Promise<string | undefined>
  /** Nothing on success, else the text to show. */
  setDoorArmHours(moduleId: string, hours: HoursRange[]): Promise<string | undefined>
}

/** The alarm of a door. */
export const arming: Slice<object, ArmingActions> = {
  initial: {},
  actions: () => ({
    setDoorArmed: async () => 'failed',
    setDoorArmHours: async () => 'failed',
  }),
}
