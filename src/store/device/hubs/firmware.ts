import { type FirmwareRelease, getFirmwareLatest } from '@/core/api/firmware'
import { currentSession } from '@/core/session/auth-store'
import { HOUR_MS } from '@/lib/time'
import type { Slice } from '../base/slice'

export interface FirmwareState {
  /** The latest release for hubs. */
  firmwareLatest: FirmwareRelease | null
}

export interface FirmwareActions {
  refreshFirmwareLatest(): Promise<void>
}

/** Every full load asks; so often the server is. */
const FIRMWARE_LATEST_TTL_MS = HOUR_MS

let askedAt: number | undefined

export const firmware: Slice<FirmwareState, FirmwareActions> = {
  initial: { firmwareLatest: null },
  actions: set => ({
    async refreshFirmwareLatest() {
      const now = Date.now()
      if (askedAt !== undefined && Math.abs(now - askedAt) < FIRMWARE_LATEST_TTL_MS) return
      askedAt = now
      const session = currentSession()
      const firmwareLatest = await getFirmwareLatest().catch(() => null)
      if (firmwareLatest && session === currentSession()) set({ firmwareLatest })
    },
  }),
  forget() {
    askedAt = undefined
  },
}
