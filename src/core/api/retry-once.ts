import { isUnclear } from '@/lib/http-failure'
import { waitWithin } from '@/lib/wait-within'
import { currentSession } from '../session/auth-store'

/** Whoever has waited in vain for an answer waits no longer than this for the next. */
export const SECOND_ANSWER_MS = 8000

/** Makes a change that may be made twice: where no answer came it is sent once more, and the second answer counts. */
export async function retryOnce(change: () => Promise<unknown>): Promise<void> {
  const session = currentSession()
  await change().catch(async failure => {
    if (!isUnclear(failure) || session !== currentSession()) throw failure
    const second = await waitWithin(change(), SECOND_ANSWER_MS)
    if (!second.completed) throw failure
  })
}
