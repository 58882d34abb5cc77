import { expect, test } from 'vitest'
import type { AccessHours, HoursRange } from './types'
import { type HoursIssue, validateHours, validateRanges } from './validation'

const good = { days: 31, start: 540, end: 1020 }

test.each<[HoursRange[], HoursIssue | undefined]>([
  [[good, { days: 127, start: 1380, end: 420 }], undefined],
  [[{ ...good, days: 0 }, good, good, good], { code: 'too_many', index: 3 }],
  [[good, { ...good, days: 128 }], { code: 'no_days', index: 1 }],
  [[{ ...good, start: 600.5 }], { code: 'bad_time', index: 0 }],
  [[{ ...good, end: 1440 }], { code: 'bad_time', index: 0 }],
  [[{ ...good, end: 540 }], { code: 'same_time', index: 0 }],
])('ranges %j: %j', (ranges, issue) => {
  expect(validateRanges(ranges)).toEqual(issue)
})

test.each<[AccessHours, HoursIssue | undefined]>([
  [{ '5': [], '12': { same_as: '5' } }, undefined],
  [{ '5': { same_as: '5' } }, { code: 'same_as', door: '5' }],
  [{ '5': { same_as: '12' } }, { code: 'same_as', door: '5' }],
  [
    { '5': [good], '7': { same_as: '12' }, '12': { same_as: '5' } },
    { code: 'same_as', door: '7' },
  ],
  [{ '9': [good] }, { code: 'unknown_door', door: '9' }],
  [
    { '12': [{ ...good, days: 0 }], '5': [{ ...good, end: 540 }] },
    { code: 'same_time', index: 0, door: '5' },
  ],
])('hours %j: %j', (hours, issue) => {
  expect(validateHours(hours, ['12', '7', '5'])).toEqual(issue)
})
