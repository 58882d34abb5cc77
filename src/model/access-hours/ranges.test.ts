import { expect, test } from 'vitest'
import { stepHour, stepMinute, toggleDay } from './ranges'

const at = (hour: number, minute: number) => hour * 60 + minute

test.each([
  [at(9, 7), 1, at(9, 10)],
  [at(9, 10), 1, at(9, 15)],
  [at(9, 58), 1, at(9, 0)],
  [at(9, 7), -1, at(9, 5)],
  [at(9, 10), -1, at(9, 5)],
  [at(9, 3), -1, at(9, 0)],
  [at(9, 0), -1, at(9, 55)],
])('minute %i stepped by %i is %i and keeps its hour', (minutes, direction, expected) => {
  expect(stepMinute(minutes, direction)).toBe(expected)
})

test('hours step across midnight and keep the minute', () => {
  expect(stepHour(at(23, 15), 1)).toBe(at(0, 15))
  expect(stepHour(at(0, 15), -1)).toBe(at(23, 15))
})

test('the last day stays on', () => {
  expect(toggleDay(0b1, 0)).toBe(0b1)
  expect(toggleDay(0b11, 0)).toBe(0b10)
})
