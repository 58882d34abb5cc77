/*
 * Checks the limits at which polling, heartbeat copying, sensor release and phone reports change
 * their answer. Times are given as ages before one fixed NOW, so a negative age lies in the
 * future, as after a clock that was set back. Where nothing changes, toBe asks for the very same
 * object back, not merely an equal one.
 */
import { expect, test } from 'vitest'
import { hubKeyOf } from '../records/module'
import { testDoor, testHub } from '../records/test-hub'
import type { ServerDoor } from './door-observation'
import {
  applyDoorLinks,
  applyHeartbeats,
  applySensorRelease,
  doorPollDue,
  shouldReportDoor,
} from './door-poll'

const NOW = 1_000_000_000
const HUB = hubKeyOf('A1B2C3D4')
/**
 * With source 'phone' the age of a report is read from seenAt, so seenAgo alone decides how old
 * this row counts.
 */
const server = (seenAgo: number, open = true): ServerDoor => ({
  open,
  source: 'phone',
  seenAt: NOW - seenAgo,
  armed: false,
  linkLost: false,
})

// Either distance is enough: 2499 and 29_999 both fall short, 2500 fills the poll gap, and 30_000
// ends the backoff even right after a poll. Times a day ahead count by their absolute distance.
test.each([
  { pollAgo: 1000, throttledAgo: undefined, due: true },
  { pollAgo: 2499, throttledAgo: 29_999, due: false },
  { pollAgo: 2500, throttledAgo: 29_999, due: true },
  { pollAgo: 0, throttledAgo: 30_000, due: true },
  { pollAgo: -86_400_000, throttledAgo: -86_400_000, due: true },
])('$pollAgo ms after a poll and $throttledAgo ms after a refusal the next is due: $due', row => {
  const throttledAt = row.throttledAgo === undefined ? undefined : NOW - row.throttledAgo
  expect(doorPollDue(NOW, NOW - row.pollAgo, throttledAt)).toBe(row.due)
})

test('a poll without news keeps the hubs; null takes the sensor link away, a missing key does not', () => {
  const door = testDoor(7, 'entrance', 0)
  const lastHeartbeat = new Date(NOW).toISOString()
  const hubs = [testHub({ endpoints: [door], sensor_endpoint: 7, last_heartbeat: lastHeartbeat })]
  const row = { device: 4, door: {} }
  expect(applyDoorLinks(hubs, [row])).toBe(hubs)
  expect(applyDoorLinks(hubs, [{ ...row, sensor_endpoint: 7 }])).toBe(hubs)
  expect(applyDoorLinks(hubs, [{ ...row, sensor_endpoint: null }])[0]?.sensorEndpointId).toBeUndefined()

  // The hub's known heartbeat is NOW, so 4999 ms more is below the step and keeps the list, while
  // 5000 replaces it.
  const beat = (heartbeatAt: number) => applyHeartbeats(hubs, { [HUB]: { ...server(0), heartbeatAt } })
  expect(beat(NOW + 4999)).toBe(hubs)
  expect(beat(NOW + 5000)[0]?.lastHeartbeat).toBe(new Date(NOW + 5000).toISOString())
})

// The margin after a release is 5000 ms, inclusive: a report 55_000 ago came exactly 5000 after
// the release and stays hidden, one at 54_999 shows.
test.each([
  { name: 'soon after it', releasedAgo: 60_000, seenAgo: 55_000, shown: false },
  { name: 'well after it', releasedAgo: 60_000, seenAgo: 54_999, shown: true },
  { name: 'before it, but linked again', releasedAgo: 60_000, seenAgo: 70_000, linked: true, shown: true },
  { name: 'before it, a day ago', releasedAgo: 86_400_000, seenAgo: 90_000_000, shown: true },
  { name: 'before it, by a clock that was wrong', releasedAgo: -86_400_000, seenAgo: 0, shown: true },
])(
  'the door of a released sensor, reported $name, shows: $shown',
  ({ releasedAgo, seenAgo, linked, shown }) => {
    const doors = { [HUB]: server(seenAgo) }
    const after = applySensorRelease(doors, { [HUB]: NOW - releasedAgo }, NOW, new Set(linked ? [HUB] : []))
    expect(HUB in after.serverDoor).toBe(shown)
    // A release is kept just as long as it hides its door, so the two maps are complementary here.
    expect(HUB in after.released).toBe(!shown)
    if (shown) expect(after.serverDoor).toBe(doors)
  },
)

// The order of the checks matters: a forced report passes even at 0 ms, then the 10_000 ms gap
// holds back a disagreement, and an agreeing row is refreshed from 600_000 ms on.
test.each([
  { name: 'the server disagrees', lastAgo: 10_000, server: server(0, false), report: true },
  {
    name: 'it disagrees, too soon after the last report',
    lastAgo: 9999,
    server: server(0, false),
    report: false,
  },
  { name: 'the phone saw the door move', lastAgo: 0, server: server(0), forced: true, report: true },
  { name: 'the server agrees', lastAgo: 20_000, server: server(599_999), report: false },
  { name: 'it agrees, but since long ago', lastAgo: 20_000, server: server(600_000), report: true },
  { name: 'the server knows nothing', lastAgo: 20_000, server: undefined, report: true },
])('an open door is reported when $name: $report', ({ lastAgo, server, forced = false, report }) => {
  expect(shouldReportDoor(server, true, forced, NOW, NOW - lastAgo)).toBe(report)
})
