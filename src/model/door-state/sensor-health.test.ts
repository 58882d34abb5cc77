/*
 * Checks when a door sensor counts as silent and whether the phone's reading of the hub or the
 * server's times decide it. Ages are in minutes for the reading and in hours for the sensor,
 * counted back from a fixed NOW.
 */
import { expect, test } from 'vitest'
import { isBootStampAge, sensorHealth, silenceNeedsAsk } from './sensor-health'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const NOW = 1000 * HOUR

// The local reading decides at 29 minutes but no longer at 30, nor when it lies an hour ahead.
// Silence is measured at the time of reading: 7 hours is silent, 6 is not.
test.each([
  { name: 'read from the hub lately', readAgo: 29, heardBefore: 7, silent: true, source: 'local' },
  { name: 'heard when the hub was read', readAgo: 29, heardBefore: 6, silent: false, source: 'local' },
  { name: 'read from the hub too long ago', readAgo: 30, heardBefore: 7, silent: false, source: 'server' },
  {
    name: 'read before the clock was set back',
    readAgo: -60,
    heardBefore: 7,
    silent: false,
    source: 'server',
  },
  { name: 'not heard since the hub started', readAgo: 1, silent: false, source: 'server' },
])('a sensor $name is silent: $silent, by the $source', ({ readAgo, heardBefore, silent, source }) => {
  const readAt = NOW - readAgo * MINUTE
  const heardAt = heardBefore === undefined ? undefined : readAt - heardBefore * HOUR
  // The server's check came 6 hours after the last frame, so by the server the sensor is not
  // silent, though 20 hours have passed since.
  const onServer = { sensorLastHeardAt: NOW - 20 * HOUR, sensorCheckedAt: NOW - 14 * HOUR }
  expect(sensorHealth(onServer, true, { heardAt, readAt }, NOW)).toMatchObject({ silent, source })
})

test('without a check after the last frame nobody calls a sensor silent', () => {
  const health = sensorHealth({ sensorLastHeardAt: NOW - 20 * HOUR }, true, undefined, NOW)
  expect(health).toMatchObject({ silent: false, source: 'server' })
})

// 492 is 8 away from 500 and counts as a stamp, 489 is 11 away and does not; a true third argument
// rules it out.
test("the hub's own uptime is not the age of a frame", () => {
  expect(isBootStampAge(492, 500, false)).toBe(true)
  expect(isBootStampAge(492, 500, true)).toBe(false)
  expect(isBootStampAge(489, 500, false)).toBe(false)
})

test('the question about a silent sensor comes again only when it was heard in between', () => {
  expect(silenceNeedsAsk(NOW, undefined)).toBe(true)
  expect(silenceNeedsAsk(NOW, NOW)).toBe(false)
  expect(silenceNeedsAsk(NOW, NOW - 61 * MINUTE)).toBe(true)
})
