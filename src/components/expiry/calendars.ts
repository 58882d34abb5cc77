import { inDigits } from '@/i18n/digits'
import {
  FA_MONTHS,
  FA_WEEKDAYS_SHORT,
  formatJalaliMonthYear,
  jalaliMonthDays,
  toGregorian,
  toJalaali,
} from '@/i18n/jalali'
import type { AppLang } from '@/i18n/language'

export interface CalendarMonth {
  year: number
  /** 1 to 12. */
  month: number
}

/** What the page of a month needs to know of its calendar. Days are local dates at noon. */
export interface Calendar {
  monthOf(date: Date): CalendarMonth
  daysOf(month: CalendarMonth): Date[]
  titleOf(month: CalendarMonth): string
  dayLabel(date: Date): string
  monthNames: readonly string[]
  /** From the first day of the week on. */
  weekdays: readonly string[]
  /** As `Date.getDay` counts. */
  firstWeekday: number
}

const noonOf = (year: number, month: number, day: number) => new Date(year, month - 1, day, 12)

const inEnglish = (date: Date, options: Intl.DateTimeFormatOptions) =>
  date.toLocaleDateString('en-US', options)

const gregorian: Calendar = {
  monthOf: date => ({ year: date.getFullYear(), month: date.getMonth() + 1 }),
  daysOf({ year, month }) {
    const length = noonOf(year, month + 1, 0).getDate()
    return Array.from({ length }, (_, i) => noonOf(year, month, i + 1))
  },
  titleOf: ({ year, month }) => inEnglish(noonOf(year, month, 1), { month: 'long', year: 'numeric' }),
  dayLabel: date => String(date.getDate()),
  monthNames: Array.from({ length: 12 }, (_, i) => inEnglish(noonOf(2026, i + 1, 1), { month: 'long' })),
  // 1 March 2026 is a Sunday.
  weekdays: Array.from({ length: 7 }, (_, i) => inEnglish(noonOf(2026, 3, i + 1), { weekday: 'short' })),
  firstWeekday: 0,
}

const jalaliOf = (date: Date) => toJalaali(date.getFullYear(), date.getMonth() + 1, date.getDate())

function firstJalaliDay({ year, month }: CalendarMonth) {
  const { gy, gm, gd } = toGregorian(year, month, 1)
  return noonOf(gy, gm, gd)
}

const jalali: Calendar = {
  monthOf(date) {
    const { jy, jm } = jalaliOf(date)
    return { year: jy, month: jm }
  },
  daysOf: month => jalaliMonthDays(firstJalaliDay(month)),
  titleOf: month => formatJalaliMonthYear(firstJalaliDay(month)),
  dayLabel: date => inDigits(jalaliOf(date).jd, 'fa'),
  monthNames: FA_MONTHS,
  weekdays: FA_WEEKDAYS_SHORT,
  firstWeekday: 6,
}

export const CALENDARS: Record<AppLang, Calendar> = { en: gregorian, fa: jalali }

/** The month so many months later, or earlier. */
export function monthBeside({ year, month }: CalendarMonth, by: number): CalendarMonth {
  const months = year * 12 + month - 1 + by
  return { year: Math.floor(months / 12), month: (months % 12) + 1 }
}

/** The month's days in rows of seven, with nothing in the places of its neighbours' days. */
export function weeksOf(calendar: Calendar, month: CalendarMonth): (Date | undefined)[][] {
  const days = calendar.daysOf(month)
  const missing = (days[0]!.getDay() - calendar.firstWeekday + 7) % 7
  return inRows([...Array<undefined>(missing).fill(undefined), ...days], 7)
}

/** Lays a list out in rows of the same length; the last one is filled up with nothing. */
export function inRows<T>(items: readonly T[], length: number): (T | undefined)[][] {
  return Array.from({ length: Math.ceil(items.length / length) }, (_, row) =>
    Array.from({ length }, (_, column) => items[row * length + column]),
  )
}
