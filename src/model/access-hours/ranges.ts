import type { HoursRange } from './types'

/** Of one door. The server takes no more, and `hours.server.invalid_hours` names the number in words of its own. */
export const MAX_RANGES = 3

/** The bits of a day mask: 0 is Saturday, 6 Friday. */
export const WEEK = [0, 1, 2, 3, 4, 5, 6] as const

export type TimeSpan = Pick<HoursRange, 'start' | 'end'>

export const ACCESS_TIME_PRESETS: readonly TimeSpan[] = [
  { start: 480, end: 1200 },
  { start: 540, end: 1020 },
  { start: 480, end: 840 },
]

export const ALARM_TIME_PRESETS: readonly TimeSpan[] = [
  { start: 1380, end: 420 },
  { start: 0, end: 360 },
  { start: 1320, end: 480 },
]

/** Every day, Saturday to Wednesday, Thursday and Friday. */
export const DAY_PRESETS: readonly number[] = [127, 31, 96]

export const newRange = (): HoursRange => ({ days: 31, start: 540, end: 1020 })
export const newAlarmRange = (): HoursRange => ({ days: 127, start: 1380, end: 420 })

export function addRange(ranges: HoursRange[], make = newRange): HoursRange[] {
  return ranges.length >= MAX_RANGES ? ranges : [...ranges, make()]
}

export function removeRange(ranges: HoursRange[], index: number): HoursRange[] {
  return ranges.filter((_, i) => i !== index)
}

export function updateRange(ranges: HoursRange[], index: number, change: Partial<HoursRange>): HoursRange[] {
  return ranges.map((range, i) => (i === index ? { ...range, ...change } : range))
}

/** The last day can't be switched off. */
export function toggleDay(mask: number, day: number): number {
  return mask ^ (1 << day) || mask
}

export function stepHour(minutes: number, hours: number): number {
  const hour = (Math.floor(minutes / 60) + hours + 24) % 24
  return hour * 60 + (minutes % 60)
}

/** Moves to the next multiple of `step` in that direction and stays within the hour: 55 and 00 are neighbours. */
export function stepMinute(minutes: number, direction: number, step = 5): number {
  const minute = minutes % 60
  const next =
    direction === 1 ? (Math.floor(minute / step) + 1) * step : (Math.ceil(minute / step) - 1) * step
  return minutes - minute + ((next + 60) % 60)
}
