import { isSameAs } from './links'
import { MAX_RANGES } from './ranges'
import type { AccessHours, HoursRange } from './types'

export interface HoursIssue {
  code: 'too_many' | 'no_days' | 'bad_time' | 'same_time' | 'same_as' | 'unknown_door'
  /** Where in its list the range stands. */
  index?: number
  door?: string
}

const isWhole = (value: number, from: number, to: number) =>
  Number.isInteger(value) && value >= from && value <= to

function rangeIssue({ days, start, end }: HoursRange): HoursIssue['code'] | undefined {
  if (!isWhole(days, 1, 127)) return 'no_days'
  if (!isWhole(start, 0, 1439) || !isWhole(end, 0, 1439)) return 'bad_time'
  if (start === end) return 'same_time'
}

export function validateRanges(ranges: readonly HoursRange[]): HoursIssue | undefined {
  if (ranges.length > MAX_RANGES) return { code: 'too_many', index: MAX_RANGES }
  for (const [index, range] of ranges.entries()) {
    const code = rangeIssue(range)
    if (code) return { code, index }
  }
}

export function validateHours(hours: AccessHours, doors: readonly string[]): HoursIssue | undefined {
  // Door keys are whole numbers, and an object lists those in ascending order.
  for (const [door, value] of Object.entries(hours)) {
    if (!doors.includes(door)) return { code: 'unknown_door', door }
    if (Array.isArray(value)) {
      const issue = validateRanges(value)
      if (issue) return { ...issue, door }
    } else if (!isSameAs(value) || !doors.includes(value.same_as) || !Array.isArray(hours[value.same_as])) {
      return { code: 'same_as', door }
    }
  }
}
