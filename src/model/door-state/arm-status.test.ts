import { expect, test } from 'vitest'
import type { ArmSchedule } from '@/model/door-state/door-observation'
import { armStatus, tehranTime, tehranWhen } from './arm-status'

/** Monday 11:30 in Tehran. */
const now = Date.parse('2024-01-01T08:00:00Z')

test.each([
  ['2024-01-01T19:00:00Z', 'today 22:30'],
  ['2024-01-01T20:29:59Z', 'today 23:59'],
  ['2024-01-01T20:30:00Z', 'tomorrow 00:00'],
  ['2024-01-03T05:00:00Z', 'Wed 08:30'],
  ['2024-01-05T20:30:00Z', 'Sat 00:00'],
  ['2023-12-31T05:00:00Z', 'Sun 08:30'],
  ['1969-12-31T20:29:59Z', 'Wed 23:59'],
  ['soon', ''],
])('%s is "%s" in Tehran', (iso, text) => {
  expect(tehranWhen(iso, 'en', now)).toBe(text)
})

test('Persian shows its own digits', () => {
  expect(tehranTime('2024-01-01T00:00:00Z', 'fa')).toBe('۰۳:۳۰')
})

const schedule: ArmSchedule = {
  arm_hours: [{ days: 127, start: 1380, end: 420 }],
  armed: true,
  arm_by_schedule: true,
  arm_pending: false,
}
const end = { arm_window_end: '2024-01-02T03:30:00Z' }
const next = { arm_next_start: '2024-01-01T19:30:00Z' }
const off = { arm_off_until: '2024-01-01T20:30:00Z' }

test.each<[Partial<ArmSchedule>, string | undefined]>([
  [
    { ...end, ...off, arm_pending: true },
    'The door is open. The alarm turns on when it closes (until 07:00)',
  ],
  [{ ...next, ...off, arm_pending: true }, 'Alarm turned off. It turns on again tomorrow 00:00'],
  [{ ...end, ...next }, 'Alarm on until 07:00'],
  [{ ...end, ...next, arm_by_schedule: false }, 'The alarm starts today 23:00'],
  [next, 'The alarm starts today 23:00'],
  [{}, undefined],
  [{ ...end, arm_hours: [] }, undefined],
])('a schedule with %j says "%s"', (change, text) => {
  expect(armStatus({ ...schedule, ...change }, 'en', now)?.text).toBe(text)
})
