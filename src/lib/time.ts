export const MINUTE_MS = 60_000
export const HOUR_MS = 60 * MINUTE_MS
export const DAY_MS = 24 * HOUR_MS

/** Tehran keeps UTC+3:30 all year. */
export const TEHRAN_OFFSET_MS = 3.5 * HOUR_MS

/** An ISO time in ms; none when it is missing or unreadable. */
export function parseTime(iso: string | null | undefined): number | undefined {
  const time = iso ? Date.parse(iso) : Number.NaN
  return Number.isNaN(time) ? undefined : time
}

/** Whether a wait until that time still lasts. One that is longer than it can be was set by another clock. */
export const isStillAhead = (time: number, now: number, longestMs: number) =>
  time > now && time - now <= longestMs
