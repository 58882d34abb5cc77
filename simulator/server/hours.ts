import { DAY_MIN, type HoursRange } from '../tables.ts'
import { Refusal } from './answers.ts'
import type { AccessHours, Device } from './devices.ts'

const MAX_RANGES = 3
const WEEK_MIN = 7 * DAY_MIN

export const hoursRefusal = (detail: string) => new Refusal(400, { detail })

const isWhole = (value: unknown, low: number, high: number) =>
  typeof value === 'number' && Number.isInteger(value) && value >= low && value <= high

/** At most three weekly ranges, or a refusal. */
export function readRanges(value: unknown): HoursRange[] {
  const isRange = (range: Partial<HoursRange> | null) =>
    isWhole(range?.days, 1, 127) &&
    isWhole(range?.start, 0, DAY_MIN - 1) &&
    isWhole(range?.end, 0, DAY_MIN - 1) &&
    range?.start !== range?.end
  if (!Array.isArray(value) || value.length > MAX_RANGES || !value.every(isRange))
    throw hoursRefusal('invalid_hours')
  return value.map(({ days, start, end }) => ({ days, start, end }))
}

/** The hours of one person on one hub. Doors that aren't named keep theirs. */
export function readHours(sent: unknown, device: Device, before: AccessHours | null = null): AccessHours {
  if (typeof sent !== 'object' || sent === null) throw hoursRefusal('invalid_hours')
  const hours: AccessHours = { ...before }
  const all = { ...before, ...sent } as AccessHours
  for (const [door, entry] of Object.entries(sent)) {
    if (!device.endpoints.some(({ id }) => String(id) === door)) throw hoursRefusal('invalid_hours')
    const source = (entry as { same_as?: unknown } | null)?.same_as
    if (source !== undefined && !Array.isArray(all[String(source)])) throw hoursRefusal('invalid_hours')
    hours[door] = source === undefined ? readRanges(entry) : { same_as: String(source) }
  }
  return hours
}

/** No ranges mean always, which lies inside no limits. */
export function isInside(asked: HoursRange[], own: HoursRange[]) {
  const allowed = minutesOf(own)
  return own.length === 0 || (asked.length > 0 && [...minutesOf(asked)].every(minute => allowed.has(minute)))
}

/** Every minute of the week that the ranges hold. */
function minutesOf(ranges: HoursRange[]) {
  const minutes = new Set<number>()
  for (const { days, start, end } of ranges)
    for (let day = 0; day < 7; day++) {
      if (!(days & (1 << day))) continue
      const last = end < start ? end + DAY_MIN : end
      for (let minute = start; minute < last; minute++) minutes.add((day * DAY_MIN + minute) % WEEK_MIN)
    }
  return minutes
}
