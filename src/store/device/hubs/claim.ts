import type { ClaimRequest } from '@/core/api/api-client'
import type { Slice } from '../base/slice'

export type ClaimResult =
  | { ok: true /** The server's id of the new hub. */; deviceId: number }
  | {
      ok: false /** The text to show. */
      message: string /** The HTTP status, if there was an answer. */
      status?: number
    }

export interface ClaimActions {
  /** Makes a new hub one of the user's houses' own. Never rejects. */
  claimDevice(request: ClaimRequest): Promise<ClaimResult>
}

export const claim: Slice<object, ClaimActions> = {
  initial: {},
  actions: () => ({
    claimDevice: () => {
      throw new Error('Hubs can’t be claimed yet')
    },
  }),
}
