import { createLimiter } from '@/lib/limiter'
import { reportMistake } from '@/lib/report-mistake'

/**
 * Phones keep only some five requests to one server under way. With many hubs their logs or key lists would take
 * them all, and a door would open after the last of them.
 */
const inLine = createLimiter(3)

/** Undefined where there is no answer, or where nobody wants one any more when the turn comes. */
export const askInLine = <T>(request: () => Promise<T>, isWanted = () => true): Promise<T | undefined> =>
  inLine(async () => (isWanted() ? request() : undefined)).catch(error => {
    reportMistake(error)
    return undefined
  })
