/*
 * Checks the Gregorian and Jalali calendars through one shared interface: how a month is laid out
 * in weeks, how its parts are named, and how stepping by a month crosses a year.
 */
import { expect, test } from 'vitest'
import { CALENDARS, monthBeside, weeksOf } from './calendars'

const { en, fa } = CALENDARS

test.each([
  // These begin on a Saturday, a Monday, a Wednesday and a Friday.
  ['fa', { year: 1405, month: 1 }, 0, 31],
  ['fa', { year: 1405, month: 4 }, 2, 31],
  ['fa', { year: 1403, month: 12 }, 4, 30],
  ['fa', { year: 1404, month: 12 }, 6, 29],
  ['en', { year: 2026, month: 3 }, 0, 31],
  ['en', { year: 2028, month: 2 }, 2, 29],
] as const)(
  'in the calendar of %s the month %j leaves %i places free and has %i days',
  (lang, month, free, length) => {
    const calendar = CALENDARS[lang]
    const weeks = weeksOf(calendar, month)
    expect(weeks.every(week => week.length === 7)).toBe(true)
    // The first filled place in the first row has as many empty places before it as its index.
    // February 2028 begins on a Tuesday, so with weeks from Sunday its index is 2.
    expect(weeks[0]?.indexOf(weeks[0].find(Boolean))).toBe(free)
    const days = weeks.flat().filter(day => day !== undefined)
    expect(days).toHaveLength(length)
    expect(days.every(day => calendar.monthOf(day).month === month.month)).toBe(true)
  },
)

test('months, days and weeks are named in the language of the calendar', () => {
  // The first day of the Jalali year 1405, so one date gives month 1 in one calendar and month 3
  // in the other.
  const newYear = new Date(2026, 2, 21, 12)
  expect(fa.monthOf(newYear)).toEqual({ year: 1405, month: 1 })
  expect([fa.titleOf(fa.monthOf(newYear)), fa.dayLabel(newYear), fa.weekdays[0]]).toEqual([
    'فروردین ۱۴۰۵',
    '۱',
    'ش',
  ])
  expect([en.titleOf(en.monthOf(newYear)), en.dayLabel(newYear), en.weekdays[0]]).toEqual([
    'March 2026',
    '21',
    'Sun',
  ])
  expect(en.monthNames).toHaveLength(12)
})

test('the arrows cross the end of a year', () => {
  // Months are counted from zero across years: 1405 × 12 + 11 + 1 = 16872, which divides into year
  // 1406 with remainder 0, hence month 1.
  expect(monthBeside({ year: 1405, month: 12 }, 1)).toEqual({ year: 1406, month: 1 })
  expect(monthBeside({ year: 1405, month: 1 }, -1)).toEqual({ year: 1404, month: 12 })
})
