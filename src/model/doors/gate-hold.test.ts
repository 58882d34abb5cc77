import { expect, test } from 'vitest'
import { testDoor, testHub } from '../records/test-hub'
import { holdKind } from './gate-hold'

const NOW = 1_000_000_000
const seen = (open: boolean, agoMs = 1000) => ({ open, live: false, paired: true, observedAt: NOW - agoMs })

test.each([
  { gate: 'that is open', door: seen(true), leftOpen: false, sends: 'close' },
  { gate: 'that is closed, though it was opened last', door: seen(false), leftOpen: true, sends: 'open' },
  { gate: 'that was open some time ago', door: seen(true, 66_000), leftOpen: false, sends: 'open' },
  { gate: 'without a sensor that was opened last', door: undefined, leftOpen: true, sends: 'close' },
  { gate: 'that is open, with one button', door: seen(true), leftOpen: true, closes: false, sends: 'open' },
])('a hold on a gate $gate sends "$sends"', ({ door, leftOpen, closes = true, sends }) => {
  const config = closes ? { closeAction: 2 as const } : {}
  const endpoints = [testDoor(7, 'parking', 1, { config })]
  const hub = { ...testHub({ endpoints, sensor_endpoint: 7 }), openEndpointKeys: { '4:7': leftOpen } }
  expect(holdKind(hub, hub.endpoints[0]!, door, NOW)).toBe(sends)
})
