import { expect, test } from 'vitest'
import { type ExpiryInfo, expiryInfo, soonestExpiry, stepFromCurrent } from './access-expiry'

const now = Date.parse('2024-05-01T12:00:00Z')
const HOUR = 3_600_000
const inHours = (hours: number) => new Date(now + hours * HOUR)

test.each<[number, ExpiryInfo]>([
  [0, { state: 'expired' }],
  [1 / HOUR, { state: 'soon', days: 0, hours: 0 }],
  [24 - 1 / HOUR, { state: 'soon', days: 0, hours: 23 }],
  [24, { state: 'active', days: 1, hours: 24 }],
  [25, { state: 'active', days: 2, hours: 25 }],
])('%d hours before its end a grant is %j', (hours, info) => {
  expect(expiryInfo(inHours(hours).toISOString(), now)).toEqual(info)
})

test.each([undefined, '', 'never'])('an end of %j is none', until => {
  expect(expiryInfo(until, now)).toEqual({ state: 'permanent' })
})

test('an end that can not be read hides no other end', () => {
  expect(soonestExpiry({ 1: 'never', 2: '2024-05-03T00:00:00Z', 3: '2024-05-03T01:00:00+03:30' })).toBe(
    '2024-05-03T01:00:00+03:30',
  )
})

test.each([
  [30, -1, 1],
  [30, 1, 2],
  [23, -1, undefined],
  [24, 1, 2],
  [100 * 24, 1, undefined],
  [100 * 24, -1, 99],
])('from an end in %i hours, direction %i leads to %s days', (hours, direction, days) => {
  expect(stepFromCurrent(inHours(hours), direction, now)).toBe(days)
})
