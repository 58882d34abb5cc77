import { stopwatch } from '@/lib/deadline'
import { pause } from '@/lib/pause'
import { parseTime } from '@/lib/time'

/** The longest wait for the server to hear of the hub. */
export const CONFIRM_MS = 30_000
const POLL_MS = 1000

export function heartbeatAdvanced(before: string | null | undefined, after: string | null | undefined) {
  const [then, now] = [parseTime(before ?? undefined), parseTime(after ?? undefined)]
  return now !== undefined && (then === undefined ? !before : now > then)
}

/** Waits until the server has heard of the hub anew. Answers nothing once nobody wants to know any more. */
export async function confirmHeartbeat(
  ask: () => Promise<string | null | undefined>,
  before: string | null | undefined,
  isWanted: () => boolean,
): Promise<'confirmed' | 'timeout' | 'offline' | undefined> {
  const waited = stopwatch()
  while (isWanted()) {
    let heartbeat: string | null | undefined
    try {
      heartbeat = await ask()
    } catch {
      return isWanted() ? 'offline' : undefined
    }
    if (!isWanted()) return undefined
    if (heartbeatAdvanced(before, heartbeat)) return 'confirmed'
    if (waited() > CONFIRM_MS) return 'timeout'
    await pause(POLL_MS)
  }
  return undefined
}
