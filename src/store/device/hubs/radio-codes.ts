import type { RadioCodeResult } from '@/model/doors/radio-form'
import type { Slice } from '../base/slice'

export interface RadioCodeEdit {
  /** 1 to 4. */
  button: number
  /** As typed, in hexadecimal digits; without one the hub forgets the button's. */
  code?: string
  /** Bit period in µs. */
  t?: number
  /** Shows the server that an installer is at work. */
  installerToken?: string
}

export interface RadioCodeActions {
  /** Has the hub send a radio code for one of its remote buttons. */
  setLockRadioCode(moduleId: string, edit: RadioCodeEdit): Promise<RadioCodeResult>
}

export const radioCodes: Slice<object, RadioCodeActions> = {
  initial: {},
  actions: () => ({
    setLockRadioCode: () => {
      throw new Error('No hub can be taught a radio code yet')
    },
  }),
}
