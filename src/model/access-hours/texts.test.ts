import { expect, test } from 'vitest'
import {
  daysLabel,
  formatRange,
  formatRanges,
  hoursErrorText,
  issueMessage,
  lockHoursResultMessage,
  presetLabel,
} from './texts'

test.each([
  [0b0011111, 'Sat to Wed'],
  [0b1100000, 'Thu and Fri'],
  [0b0000011, 'Sat and Sun'],
  [0b0111110, 'Sun to Thu'],
  [0b1110111, 'Sat to Mon and Wed to Fri'],
  [0b1101011, 'Sat, Sun, Tue, Thu and Fri'],
  [0b1000001, 'Sat and Fri'],
  [0b1100011, 'Sat, Sun, Thu and Fri'],
  [0b1111111, 'every day'],
  [0, ''],
])('days %i read "%s"', (mask, text) => {
  expect(daysLabel(mask, 'en')).toBe(text)
})

test.each([
  [{ days: 31, start: 540, end: 1020 }, 'Sat to Wed, 09:00 to 17:00', 'شنبه تا چهارشنبه، ساعت ۹ تا ۱۷'],
  [
    { days: 127, start: 1380, end: 425 },
    'every day, 23:00 to 07:05 next day',
    'هر روز، ساعت ۲۳ تا ساعت ۷:۰۵ روز بعد',
  ],
  [{ days: 96, start: 0, end: 1439 }, 'Thu and Fri, all day', 'پنج\u200cشنبه و جمعه، تمام روز'],
])('%j reads "%s"', (range, english, persian) => {
  expect(formatRange(range, 'en')).toBe(english)
  expect(formatRange(range, 'fa')).toBe(persian)
})

test('ranges are listed, and none means always', () => {
  const range = { days: 1, start: 0, end: 360 }
  expect(formatRanges([range, range], 'en')).toBe('Sat, 00:00 to 06:00; Sat, 00:00 to 06:00')
  expect(formatRanges([], 'en')).toBe('Always')
  expect(presetLabel({ start: 1320, end: 480 }, 'en')).toBe('22:00 to 08:00 next day')
})

test.each([
  [{ detail: 'hours_table_full', error: 'x' }, /^This Zemi Hub has no room left/],
  [{ detail: 'outside_hours', error: 'Only on Sunday' }, /^Only on Sunday$/],
  [{ detail: 'outside_hours', error: '' }, undefined],
  [{ detail: 'toString' }, undefined],
])('the server refuses with %j', (data, text) => {
  const said = hoursErrorText({ response: { data } }, 'en')
  if (text) expect(said).toMatch(text)
  else expect(said).toBeUndefined()
})

test.each([
  [12, [{ days: 1, start: 0, end: 360 }], 'Your access is only Sat, 00:00 to 06:00'],
  [12, [], "You can't open this door at this time"],
  [13, [], "The Zemi Hub's clock is not set yet. Stay near the Zemi Hub for a moment and try again."],
  [8, [], undefined],
])('the verdict %i with the hours %j says "%s"', (verdict, ranges, text) => {
  expect(lockHoursResultMessage(verdict, ranges, 'en')).toBe(text)
})

test('a problem of the editor has a text for each code', () => {
  expect(issueMessage({ code: 'too_many', index: 3 }, 'fa')).toContain('۳')
  expect(issueMessage({ code: 'unknown_door', door: '9' }, 'en')).toBe('This door cannot copy those hours')
})
