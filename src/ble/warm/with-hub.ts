import type { BleDevice } from '@/platform'
import { disconnectDevice, openLock, refusedForFwUpdate } from '../connect/connections'
import { borrowWarm, returnWarm } from './warm-link'

export interface WithHubOptions {
  /** Only over a link that is warm already; never connects. */
  warmOnly?: boolean
  /** The firmware job itself may connect to the hub that it updates. */
  forFirmwareUpdate?: boolean
}

/** Talks to a hub over the warm link, else over a connection of its own. Undefined when `warmOnly` leaves no way. */
export async function withHub<T>(
  hubId: string,
  talk: (device: BleDevice) => Promise<T>,
  { warmOnly, forFirmwareUpdate }: WithHubOptions = {},
): Promise<T | undefined> {
  const refusal = forFirmwareUpdate ? undefined : refusedForFwUpdate(hubId)
  if (refusal && !warmOnly) throw refusal
  const loan = refusal ? undefined : await borrowWarm(hubId)
  if (!loan && warmOnly) return undefined
  const device =
    loan?.device ?? (await openLock(hubId, undefined, { forFirmwareUpdate, waitForOthers: true }))
  try {
    return await talk(device)
  } finally {
    if (loan) returnWarm(loan, true)
    else await disconnectDevice(device).catch(() => {})
  }
}
