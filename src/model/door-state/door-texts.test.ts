/*
 * Checks the English line under an open door and the rounding of short ages. Dates are built in
 * local time, so the expected clock times hold in any time zone.
 */
import { expect, test } from 'vitest'
import { tr } from '@/i18n/i18n'
import type { DoorObservation } from './door-observation'
import { doorLine, fmtDoorAgo } from './door-texts'

/**
 * Half past midnight puts 23:05, under two hours earlier, on the day before: days are counted
 * between midnights, not in spans of 24 hours.
 */
const NOW = new Date(2026, 2, 21, 0, 30).getTime()
const at = (day: number, hour: number) => new Date(2026, 2, day, hour, 5).getTime()

// Without lastKnown, an old observedAt stands in for reportAt and still gives a "Last known" line.
test.each<{ observation?: DoorObservation; line: string }>([
  { observation: { changedAt: at(21, 0) }, line: 'Open since 00:05' },
  { observation: { changedAt: at(20, 23) }, line: 'Open since yesterday 23:05' },
  { observation: { changedAt: at(19, 23) }, line: 'Open since Mar 19' },
  { observation: { lastKnown: 'phone', reportAt: at(20, 9) }, line: 'Last known: open · yesterday 09:05' },
  {
    observation: { observedAt: at(20, 9), changedAt: at(19, 9) },
    line: 'Last known: open · yesterday 09:05',
  },
  { observation: { lastKnown: 'lockOffline', reportAt: at(20, 9) }, line: 'Last known: open' },
  { observation: {}, line: 'Door open' },
  { line: 'Door open' },
])('an open door reads "$line"', ({ observation, line }) => {
  expect(doorLine('door.open', observation, NOW, tr, 'en')).toBe(line)
})

test('the age of a report counts in tens of seconds, then minutes', () => {
  // A time 5 seconds ahead is clamped to 0, and 45 is cut down to 40.
  const ages = [-5, 9, 45, 60, 3600].map(seconds => fmtDoorAgo(NOW - seconds * 1000, NOW, tr, 'en'))
  expect(ages).toEqual(['just now', 'just now', '40s ago', '1m ago', '1h ago'])
})
