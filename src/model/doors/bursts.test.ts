import { expect, test } from 'vitest'
import { busyMs } from './bursts'

test.each([
  { pulseMs: 500, repeat: 1, gapMs: 500, busy: 600 },
  { pulseMs: 100, repeat: 1, gapMs: 0, busy: 600 },
  { pulseMs: 500, repeat: 2, gapMs: 1000, busy: 2100 },
  { pulseMs: 300, repeat: 10, gapMs: 50, busy: 3550 },
])('$repeat presses of $pulseMs ms with $gapMs ms between them take $busy ms', ({ busy, ...burst }) => {
  expect(busyMs(burst)).toBe(busy)
})
