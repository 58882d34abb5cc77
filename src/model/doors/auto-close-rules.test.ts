import { expect, test } from 'vitest'
import type { AutoCloseRecord, DeviceRecord, EndpointRecord, OwnerRecord } from '../records/device-record'
import { hubKeyOf } from '../records/module'
import { testDoor, testHub } from '../records/test-hub'
import {
  autoCloseCardNotice,
  autoCloseEligibility,
  autoCloseSummary,
  canShowHold,
  clampAutoCloseSecs,
  clearHoldsOnClose,
} from './auto-close-rules'

const NOW = 1_000_000_000
const HUB = hubKeyOf('A1B2C3D4')
const running = { available: true, eligible: true, enabled: true, secs: 180, key_on_lock: true }
const online = new Date(NOW - 149_999).toISOString()

/** A hub whose only gate may close by itself, but for what the case changes. */
function gateHub(
  auto: AutoCloseRecord = {},
  gate: Partial<EndpointRecord> = {},
  sent: Partial<DeviceRecord> = {},
  grant: Partial<OwnerRecord> = {},
) {
  const endpoint = testDoor(7, 'parking', 3, { auto_close: { ...running, ...auto }, ...gate })
  const module = testHub(
    { endpoints: [endpoint], sensor_endpoint: 7, last_heartbeat: online, ...sent },
    grant,
  )
  return { module, endpoint: module.endpoints[0]! }
}

const openAndStop = [
  { action: 1, role: 'open' },
  { action: 2, role: 'stop' },
]

test.each([
  { door: gateHub(), reason: undefined },
  { door: gateHub({}, { action: 0 }), reason: 'not_parking' },
  { door: gateHub({ available: false }, {}, {}, { role: 'user' }), reason: 'engine_off' },
  { door: gateHub({}, {}, { sensor_endpoint: 8 }, { role: 'user' }), reason: 'not_owner' },
  { door: gateHub({}, { buttons: openAndStop }, { sensor_endpoint: 8 }), reason: 'no_sensor' },
  { door: gateHub({}, { buttons: openAndStop }, { last_heartbeat: null }), reason: 'no_close_button' },
  {
    door: gateHub({}, {}, { last_heartbeat: new Date(NOW - 150_000).toISOString() }),
    reason: 'lock_offline',
  },
  { door: gateHub({ eligible: false, reason: 'lock_offline' }), reason: undefined },
  { door: gateHub({ eligible: false, reason: 'lock_firmware' }), reason: 'lock_firmware' },
  { door: gateHub({ eligible: false, reason: 'a reason of tomorrow' }), reason: 'engine_off' },
])('the first thing that keeps a gate from closing by itself: $reason', ({ door, reason }) => {
  expect(autoCloseEligibility(door.module, door.endpoint, NOW)).toEqual({ eligible: !reason, reason })
})

test('several doors tell the most urgent reason, and none when one of them can', () => {
  const guest = gateHub({}, {}, {}, { role: 'user' }).module
  const offline = gateHub({}, {}, { last_heartbeat: null }).module
  expect(autoCloseSummary([guest, offline], NOW).reason).toBe('lock_offline')
  expect(autoCloseSummary([guest, gateHub().module], NOW)).toMatchObject({
    reason: undefined,
    eligible: [{}],
  })
})

const gates = {
  fine: gateHub().module,
  off: gateHub({ enabled: false }).module,
  'without a sensor': gateHub({}, {}, { sensor_endpoint: 8 }).module,
  'of friends': gateHub({}, {}, {}, { role: 'user' }).module,
}

test.each<[has: (keyof typeof gates)[], told: keyof typeof gates, reason?: string]>([
  [['without a sensor', 'off'], 'without a sensor', 'no_sensor'],
  [['without a sensor', 'fine'], 'fine'],
  [['of friends', 'off'], 'of friends'],
  [['of friends', 'without a sensor'], 'without a sensor', 'no_sensor'],
])('of gates %j the one %j is told of, and all that are one’s own can be set', (has, told, reason) => {
  const summary = autoCloseSummary(
    has.map(name => gates[name]),
    NOW,
  )
  expect([summary.enabled?.module, summary.reason]).toEqual([gates[told], reason])
  const own = has.filter(name => name !== 'of friends')
  expect(summary.settable.map(({ module }) => module)).toEqual(own.map(name => gates[name]))
})

test('a tile tells of a missed close first, then of a set-up that waits for the owner', () => {
  const lastMissed = { at: online, reason: 'still_open' }
  const { module, endpoint } = gateHub({ last_missed: lastMissed, key_on_lock: false })
  expect(autoCloseCardNotice(module, endpoint)?.key).toBe('autoClose.card.stillOpen')
  expect(autoCloseCardNotice(module, endpoint, true)?.key).toBe('autoClose.card.pending')
  const user = gateHub({ key_on_lock: false }, {}, {}, { role: 'user' })
  expect(autoCloseCardNotice(user.module, user.endpoint)).toBeUndefined()
})

test('a gate can be held only while it surely stands open', () => {
  const { endpoint } = gateHub()
  const open = { open: true, paired: true, live: true, observedAt: NOW }
  expect(canShowHold(endpoint, open, true, NOW)).toBe(true)
  expect(canShowHold(endpoint, open, false, NOW)).toBe(false)
  expect(canShowHold(endpoint, { ...open, lastKnown: 'phone' }, true, NOW)).toBe(false)
  expect(canShowHold(endpoint, { ...open, open: false }, true, NOW)).toBe(false)
  expect(canShowHold(gateHub({ key_on_lock: false }).endpoint, open, true, NOW)).toBe(false)
})

test('a hold ends when the gate is closed, and only then', () => {
  const hubs = [gateHub({ holding: true }).module, gateHub().module]
  expect(clearHoldsOnClose(hubs, { [HUB]: { open: null } })).toBe(hubs)
  const after = clearHoldsOnClose(hubs, { [HUB]: { open: false } })
  expect(after[0]?.endpoints[0]?.autoClose).toMatchObject({ holding: false, enabled: true })
  expect(hubs[0]?.endpoints[0]?.autoClose?.holding).toBe(true)
})

test('delays are whole seconds between one and fifteen minutes', () => {
  expect([30, 1000, 179.6, '60', Number.NaN].map(clampAutoCloseSecs)).toEqual([60, 900, 180, 180, 180])
})
