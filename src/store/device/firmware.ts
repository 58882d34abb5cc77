import type { FirmwareRelease } from '@/core/api/api-client'
import type { Slice } from './slice'

export interface FirmwareState {
  /** The latest release for hubs. */
  firmwareLatest: FirmwareRelease | null
}

export interface FirmwareActions {
  refreshFirmwareLatest(): Promise<void>
}

export const firmware: Slice<FirmwareState, FirmwareActions> = {
  initial: { firmwareLatest: null },
  actions: () => ({
    refreshFirmwareLatest: async () => {},
  }),
}
