import { clockDigits, faDigits } from './digits'

/** The Solar Hijri calendar, after K. M. Borkowski's arithmetic. Years outside its table are computed all the same. */

export interface JalaliDate {
  jy: number
  jm: number
  jd: number
}

export interface GregorianDate {
  gy: number
  gm: number
  gd: number
}

export const FA_MONTHS = [
  'فروردین',
  'اردیبهشت',
  'خرداد',
  'تیر',
  'مرداد',
  'شهریور',
  'مهر',
  'آبان',
  'آذر',
  'دی',
  'بهمن',
  'اسفند',
] as const

/** Saturday first. */
export const FA_WEEKDAYS_SHORT = ['ش', 'ی', 'د', 'س', 'چ', 'پ', 'ج'] as const

/** Sunday first, as `Date.getDay` counts. */
const FA_WEEKDAYS = ['یک‌شنبه', 'دوشنبه', 'سه‌شنبه', 'چهارشنبه', 'پنج‌شنبه', 'جمعه', 'شنبه']

// Years in which the 33-year rhythm of leap years starts anew.
const BREAKS = [
  -61, 9, 38, 199, 426, 686, 756, 818, 1111, 1181, 1210, 1635, 2060, 2097, 2192, 2262, 2324, 2394, 2456, 3178,
]

const div = (a: number, b: number) => Math.trunc(a / b)

/** `march`: the day of March on which the year begins. `leap`: years since the last leap year, 0 in one. */
function yearFacts(jy: number) {
  const gy = jy + 621
  let leapDays = -14
  let start = BREAKS[0]!
  let jump = 0
  for (const next of BREAKS.slice(1)) {
    jump = next - start
    if (jy < next) break
    leapDays += div(jump, 33) * 8 + div(jump % 33, 4)
    start = next
  }
  let n = jy - start
  leapDays += div(n, 33) * 8 + div((n % 33) + 3, 4)
  if (jump % 33 === 4 && jump - n === 4) leapDays += 1
  const gregorianLeapDays = div(gy, 4) - div((div(gy, 100) + 1) * 3, 4) - 150

  if (jump - n < 6) n += div(jump + 4, 33) * 33 - jump
  const leap = (((n + 1) % 33) - 1) % 4
  return { gy, march: 20 + leapDays - gregorianLeapDays, leap: leap === -1 ? 4 : leap }
}

function dayNumber(gy: number, gm: number, gd: number) {
  const c = div(gm - 8, 6)
  return (
    div((gy + c + 100100) * 1461, 4) +
    div(153 * ((gm + 9) % 12) + 2, 5) +
    gd -
    34840408 -
    div(div(gy + 100100 + c, 100) * 3, 4) +
    752
  )
}

function gregorianOf(day: number): GregorianDate {
  const j = 4 * day + 139361631 + div(div(4 * day + 183187720, 146097) * 3, 4) * 4 - 3908
  const i = div(j % 1461, 4) * 5 + 308
  const gm = (div(i, 153) % 12) + 1
  return { gy: div(j, 1461) - 100100 + div(8 - gm, 6), gm, gd: div(i % 153, 5) + 1 }
}

export function toJalaali(gy: number, gm: number, gd: number): JalaliDate {
  const jy = gy - 621
  const { march, leap } = yearFacts(jy)
  const day = dayNumber(gy, gm, gd) - dayNumber(gy, 3, march)
  if (day >= 0 && day < 186) return { jy, jm: 1 + div(day, 31), jd: (day % 31) + 1 }
  // The second half of the year has months of 30 days; before 1 Farvardin it is the last year's.
  const rest = day >= 0 ? day - 186 : day + 179 + (leap === 1 ? 1 : 0)
  return { jy: day >= 0 ? jy : jy - 1, jm: 7 + div(rest, 30), jd: (rest % 30) + 1 }
}

export function toGregorian(jy: number, jm: number, jd: number): GregorianDate {
  const { gy, march } = yearFacts(jy)
  return gregorianOf(dayNumber(gy, 3, march) + (jm - 1) * 31 - div(jm, 7) * (jm - 7) + jd - 1)
}

const jalaliOf = (date: Date) => toJalaali(date.getFullYear(), date.getMonth() + 1, date.getDate())

function monthLength({ jy, jm }: JalaliDate) {
  if (jm <= 6) return 31
  return jm < 12 || yearFacts(jy).leap === 0 ? 30 : 29
}

/** Every day of the Jalali month around a date, at noon: no change of clocks moves noon to another day. */
export function jalaliMonthDays(date: Date): Date[] {
  const jalali = jalaliOf(date)
  const first = date.getDate() - jalali.jd + 1
  return Array.from(
    { length: monthLength(jalali) },
    (_, i) => new Date(date.getFullYear(), date.getMonth(), first + i, 12),
  )
}

export function formatJalaliMonthYear(date: Date) {
  const { jy, jm } = jalaliOf(date)
  return `${FA_MONTHS[jm - 1]} ${faDigits(String(jy))}`
}

export function formatJalaliDate(date: Date, withWeekday = false, withYear = false) {
  const { jy, jm, jd } = jalaliOf(date)
  const weekday = withWeekday ? `${FA_WEEKDAYS[date.getDay()]} ` : ''
  const year = withYear ? ` ${faDigits(String(jy))}` : ''
  return `${weekday}${faDigits(String(jd))} ${FA_MONTHS[jm - 1]}${year}`
}

export const formatJalaliDateTime = (date: Date, withYear = false) =>
  `${formatJalaliDate(date, false, withYear)}، ساعت ${clockDigits(date.getHours(), date.getMinutes(), 'fa')}`
