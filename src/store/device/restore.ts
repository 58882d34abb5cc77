import type { Slice } from './slice'

export interface RestoreActions {
  /** What the phone remembers, for the first picture. */
  hydrateCache(): Promise<void>
  hydrateDeviceFw(): Promise<void>
}

/** Reads the store's records back from the phone. */
export const restore: Slice<object, RestoreActions> = {
  initial: {},
  actions: () => ({
    hydrateCache: async () => {},
    hydrateDeviceFw: async () => {},
  }),
}
