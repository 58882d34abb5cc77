import { DAY_MS, HOUR_MS, parseTime } from '@/lib/time'
import type { Person } from '../records/person'

export type ExpiryState = 'permanent' | 'expired' | 'soon' | 'active'

export interface ExpiryInfo {
  state: ExpiryState
  days?: number
  hours?: number
}

export function expiryInfo(until: string | null | undefined, now: number): ExpiryInfo {
  const end = parseTime(until)
  if (end === undefined) return { state: 'permanent' }
  const left = end - now
  if (left <= 0) return { state: 'expired' }
  const hours = Math.floor(left / HOUR_MS)
  return left < DAY_MS
    ? { state: 'soon', days: 0, hours }
    : { state: 'active', days: Math.ceil(left / DAY_MS), hours }
}

const isTime = (text: string | undefined): text is string => parseTime(text) !== undefined

export function soonestExpiry(times: Record<string, string> | undefined): string | undefined {
  return Object.values(times ?? {})
    .filter(isTime)
    .sort((a, b) => Date.parse(a) - Date.parse(b))[0]
}

export function isExpiredAccess(person: Person, moduleId: string): boolean {
  return person.expiredAccess?.includes(moduleId) ?? false
}

export function activeAccessIds(person: Person): string[] {
  return person.access.filter(id => !isExpiredAccess(person, id))
}

/** The person as they are now: some access may have ended since the server told of it. */
export function withEndedAccess(person: Person, now: number): Person {
  const ended = activeAccessIds(person).filter(
    id => expiryInfo(person.accessUntil?.[id], now).state === 'expired',
  )
  return ended.length > 0 ? { ...person, expiredAccess: [...(person.expiredAccess ?? []), ...ended] } : person
}

export function lastExpiredAt(
  person: Person,
  counts: (moduleId: string) => boolean = () => true,
): string | undefined {
  return (person.expiredAccess ?? [])
    .filter(counts)
    .map(id => person.accessUntil?.[id])
    .filter(isTime)
    .sort((a, b) => Date.parse(b) - Date.parse(a))[0]
}

const DAY_STEPS = Array.from({ length: 99 }, (_, i) => i + 1)

/** How many days from now lead to the next end beyond the target: 1 goes up, anything else down. */
export function stepFromCurrent(target: Date, direction: number, now: number): number | undefined {
  const inDays = (days: number) => {
    const date = new Date(now)
    return date.setDate(date.getDate() + days)
  }
  return direction === 1
    ? DAY_STEPS.find(days => inDays(days) > target.getTime())
    : DAY_STEPS.findLast(days => inDays(days) < target.getTime())
}
