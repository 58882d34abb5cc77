import type { Slice } from './slice'

/** What belongs to the phone rather than to an account: a sign-out leaves it as it is. */
export interface PhoneState {
  bleOn: boolean
  toast: string | null
  toastTimer: ReturnType<typeof setTimeout> | null
  /** A measurement runs: nothing opens a door by itself meanwhile. */
  calibrating: boolean
}

export interface PhoneActions {
  setCalibrating(calibrating: boolean): void
}

export const phone: Slice<PhoneState, PhoneActions> = {
  initial: { bleOn: true, toast: null, toastTimer: null, calibrating: false },
  actions: set => ({
    setCalibrating: calibrating => set({ calibrating }),
  }),
}
