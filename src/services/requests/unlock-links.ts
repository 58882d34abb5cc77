import { stopwatch } from '@/lib/deadline'

/** How long somebody waits for a door. A request that is carried out later opens it behind their back. */
export const UNLOCK_HOLD_MS = 30_000

interface UnlockLink {
  /** By this number the link's page finds it. */
  number: string
  /** Null for the default hub. */
  moduleId: string | null
  age(): number
  /** A page has asked for the hub. */
  isAnswered: boolean
  /** Another hub was asked for shortly before, and no page could show yet. */
  isUnclear: boolean
}

let count = 0
let last: UnlockLink | undefined

/**
 * Notes that a link from outside asks for a hub. Its page shows only when the app lock is passed: that may be seconds
 * later, or hours.
 */
export function noteUnlockLink(moduleId: string | null): string {
  const waits = last !== undefined && !last.isAnswered && last.age() <= UNLOCK_HOLD_MS
  const isUnclear = waits && (last?.isUnclear || last?.moduleId !== moduleId)
  last = { number: String(++count), moduleId, age: stopwatch(), isAnswered: false, isUnclear }
  return last.number
}

/** The link whose page has not shown yet, as long as somebody waits for its door. */
export const unansweredLink = () => last && waitingLink(last.number)

/** The link with this number, as long as somebody waits for its door. */
export function waitingLink(number: string): UnlockLink | undefined {
  if (last?.number !== number || last.isAnswered || last.isUnclear) return undefined
  return last.age() <= UNLOCK_HOLD_MS ? last : undefined
}
