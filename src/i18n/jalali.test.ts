import { expect, test } from 'vitest'
import { formatJalaliDate, formatJalaliDateTime, jalaliMonthDays, toGregorian, toJalaali } from './jalali'

test('every day from 1980 to 2080 is the day that the platform knows, and turns back into itself', () => {
  const persian = new Intl.DateTimeFormat('en-u-ca-persian-nu-latn', {
    timeZone: 'UTC',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
  })
  const wrong: string[] = []
  for (let day = Date.UTC(1980, 0, 1); day < Date.UTC(2080, 0, 1); day += 86_400_000) {
    const date = new Date(day)
    const [gy, gm, gd] = [date.getUTCFullYear(), date.getUTCMonth() + 1, date.getUTCDate()] as const
    const { jy, jm, jd } = toJalaali(gy, gm, gd)
    const back = toGregorian(jy, jm, jd)
    const known = persian.format(date).replace(/ .*/, '')
    if (known !== `${jm}/${jd}/${jy}` || back.gy !== gy || back.gm !== gm || back.gd !== gd)
      wrong.push(`${date.toISOString()} ${known} ${jm}/${jd}/${jy}`)
  }
  expect(wrong).toEqual([])
})

test.each([
  { month: 'Farvardin 1403', date: new Date(2024, 3, 1), days: 31, first: '2024-3-20' },
  { month: 'Mehr 1403', date: new Date(2024, 8, 22), days: 30, first: '2024-9-22' },
  { month: 'Esfand of a leap year', date: new Date(2025, 2, 20), days: 30, first: '2025-2-19' },
  { month: 'Esfand of any other year', date: new Date(2026, 1, 25), days: 29, first: '2026-2-20' },
])('$month has $days days', ({ date, days, first }) => {
  const month = jalaliMonthDays(date)
  expect(month).toHaveLength(days)
  expect([month[0]!.getFullYear(), month[0]!.getMonth() + 1, month[0]!.getDate()].join('-')).toBe(first)
  expect(month.every(day => day.getHours() === 12)).toBe(true)
})

test('dates are written in Persian', () => {
  const newYear = new Date(2024, 2, 20, 9, 5)
  expect(formatJalaliDate(newYear, true)).toBe('چهارشنبه ۱ فروردین')
  expect(formatJalaliDate(new Date(2024, 2, 21), true, true)).toBe('پنج\u200cشنبه ۲ فروردین ۱۴۰۳')
  expect(formatJalaliDateTime(newYear)).toBe('۱ فروردین، ساعت ۰۹:۰۵')
})
