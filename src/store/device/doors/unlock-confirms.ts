import type { ByHub, HubKey } from '@/model/records/module'

/** An opening over Bluetooth whose hub may still tell whether it took the command. */
interface PendingConfirm {
  /** The opening's entry in the unlock log. */
  clientEventId: string
  at: number
  /** The hub's command counter before. */
  cmdBefore?: number
}

const CONFIRM_WINDOW_MS = 20_000

let pending: ByHub<PendingConfirm> = {}

export const awaitConfirm = (hub: HubKey, opening: PendingConfirm) => {
  pending[hub] = opening
}

/** The opening that a counter which moved to `cmd` belongs to; it is told once. */
export function takeConfirmed(hub: HubKey, cmd: number, now: number): PendingConfirm | undefined {
  const opening = pending[hub]
  if (!opening || Math.abs(now - opening.at) >= CONFIRM_WINDOW_MS || cmd === opening.cmdBefore)
    return undefined
  delete pending[hub]
  return opening
}

export const forgetConfirms = () => {
  pending = {}
}
