import type { Slice } from './slice'

export interface AutoCloseActions {
  /** Keeps a gate open that closes by itself; true when the server agreed. */
  holdAutoClose(moduleId: string, endpointId: number, holding: boolean): Promise<boolean>
}

export const autoClose: Slice<object, AutoCloseActions> = {
  initial: {},
  actions: () => ({
    holdAutoClose: async () => false,
  }),
}
