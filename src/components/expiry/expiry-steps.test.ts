/*
 * Pins down how a count of units becomes a date and how a date is read back as a count, all from
 * one fixed moment so that results don't depend on the real clock. It also checks that changing
 * the day or the time leaves the other alone.
 */
import { expect, test } from 'vitest'
import { atMinute, type ExpiryUnit, fromValue, inFuture, onDay } from './expiry-steps'

/** A Wednesday, at 15:40. */
const NOW = new Date(2026, 3, 1, 15, 40).getTime()

// Each row holds an end, the preferred unit, and the expected count and unit. The time of day
// doesn't matter. The last two rows show the clamping: a past day gives 0, and 379 days give 99.
test.each<[Date, ExpiryUnit | undefined, number, ExpiryUnit]>([
  [new Date(2026, 3, 8, 23, 59), undefined, 1, 'week'],
  [new Date(2026, 3, 15, 0, 0), undefined, 2, 'week'],
  [new Date(2026, 3, 15, 0, 0), 'day', 14, 'day'],
  [new Date(2026, 3, 11, 9, 0), undefined, 10, 'day'],
  [new Date(2026, 4, 1, 9, 0), undefined, 1, 'month'],
  [new Date(2028, 3, 1, 9, 0), undefined, 2, 'year'],
  [new Date(2028, 3, 1, 9, 0), 'month', 24, 'month'],
  // 13 weeks away: too many weeks to think in.
  [new Date(2026, 6, 1, 9, 0), 'week', 3, 'month'],
  [new Date(2026, 6, 2, 9, 0), 'week', 92, 'day'],
  [new Date(2026, 3, 1, 23, 59), 'week', 0, 'day'],
  [new Date(2026, 2, 1, 9, 0), undefined, 0, 'day'],
  [new Date(2027, 3, 15, 9, 0), undefined, 99, 'day'],
])('on 1 April %s is shown, with "%s" preferred, as %i %s', (end, preferred, count, unit) => {
  expect(fromValue(end, preferred, NOW)).toEqual({ count, unit })
})

test('a step keeps the time of the day, and what it leads to shows the same count', () => {
  const end = inFuture({ count: 3, unit: 'week' }, NOW)
  expect(end).toEqual(new Date(2026, 3, 22, 15, 40))
  expect(fromValue(end, 'week', NOW)).toEqual({ count: 3, unit: 'week' })

  // 2026 has no 31 February, so the date runs on to 3 March. It still reads as 1 month because
  // `fromValue` compares against the same overflowing step.
  const lastOfJanuary = new Date(2026, 0, 31, 12).getTime()
  const overflown = inFuture({ count: 1, unit: 'month' }, lastOfJanuary)
  expect(overflown).toEqual(new Date(2026, 2, 3, 12))
  expect(fromValue(overflown, undefined, lastOfJanuary)).toEqual({ count: 1, unit: 'month' })
})

test('day and time are picked apart from each other', () => {
  const end = new Date(2026, 0, 31, 23, 59, 30, 5)
  // Month by month, 31 January would first become 31 February.
  expect(onDay(end, new Date(2026, 1, 5, 12))).toEqual(new Date(2026, 1, 5, 23, 59, 30, 5))
  // 545 minutes are 9:05; seconds and milliseconds are cleared, whereas `onDay` keeps them.
  expect(atMinute(end, 9 * 60 + 5)).toEqual(new Date(2026, 0, 31, 9, 5))
})
