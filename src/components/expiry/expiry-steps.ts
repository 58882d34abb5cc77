import { clamp } from '@/lib/clamp'
import { DAY_MS } from '@/lib/time'

export const EXPIRY_UNITS = ['day', 'week', 'month', 'year'] as const
export type ExpiryUnit = (typeof EXPIRY_UNITS)[number]

export interface ExpiryStep {
  count: number
  unit: ExpiryUnit
}

export const MAX_COUNT = 99
/** Beyond a quarter of a year people no longer think in weeks. */
const MAX_WEEKS = 12

/** So much from now, at this time of the day. A day that the month lacks becomes one of the next month. */
export function inFuture({ count, unit }: ExpiryStep, now: number): Date {
  const date = new Date(now)
  if (unit === 'day') date.setDate(date.getDate() + count)
  if (unit === 'week') date.setDate(date.getDate() + 7 * count)
  if (unit === 'month') date.setMonth(date.getMonth() + count)
  if (unit === 'year') date.setFullYear(date.getFullYear() + count)
  return date
}

/** The roundest way to say how far the day of `value` is from today; the preferred unit is tried first. */
export function fromValue(value: Date, preferred: ExpiryUnit | undefined, now: number): ExpiryStep {
  const units: ExpiryUnit[] = ['year', 'month', 'week']
  if (preferred) units.unshift(preferred)
  for (const unit of units) {
    const most = unit === 'week' ? MAX_WEEKS : MAX_COUNT
    for (let count = 1; count <= most; count++)
      if (isSameDay(inFuture({ count, unit }, now), value)) return { count, unit }
  }
  const days = Math.round((midnight(value) - midnight(new Date(now))) / DAY_MS)
  return { count: clamp(days, 0, MAX_COUNT), unit: 'day' }
}

const midnight = (date: Date) => new Date(date).setHours(0, 0, 0, 0)

export const isSameDay = (a: Date, b: Date) => midnight(a) === midnight(b)
export const isDayBefore = (a: Date, b: Date) => midnight(a) < midnight(b)

/** `value` on another day, at its own time. */
export function onDay(value: Date, day: Date): Date {
  const moved = new Date(value)
  moved.setFullYear(day.getFullYear(), day.getMonth(), day.getDate())
  return moved
}

/** `value` at another minute of its day. */
export function atMinute(value: Date, minute: number): Date {
  const moved = new Date(value)
  moved.setHours(Math.floor(minute / 60), minute % 60, 0, 0)
  return moved
}
