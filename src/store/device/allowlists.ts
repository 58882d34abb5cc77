import type { Slice } from './slice'

export interface AllowlistActions {
  _allowlistSyncDue(moduleId: string): boolean
  _syncAllowlist(moduleId: string): Promise<void>
}

/** The key lists of the hubs, and bringing them there. */
export const allowlists: Slice<object, AllowlistActions> = {
  initial: {},
  actions: () => ({
    _allowlistSyncDue: () => false,
    _syncAllowlist: async () => {},
  }),
}

/** Reads the key lists back from the phone. None are kept yet. */
export async function restoreAllowlists(): Promise<void> {}
