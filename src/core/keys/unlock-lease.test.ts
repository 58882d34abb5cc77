import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'

const KEY = 'unlock_lease_at'
const NOW = Date.parse('2026-03-01T10:00:00Z')
const HOUR = 3_600_000
const MINUTE = 60_000

beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  phone.reset()
  phone.nativeModules.NativeUnlock = null
})

const startApp = () => {
  vi.resetModules()
  return import('./unlock-lease')
}

test.each([
  { hoursAgo: 11.99, fresh: true, topUp: false },
  { hoursAgo: 12, fresh: true, topUp: true },
  { hoursAgo: 23.99, fresh: true, topUp: true },
  { hoursAgo: 24, fresh: false, topUp: true },
  { hoursAgo: -0.01, fresh: false, topUp: true },
  { hoursAgo: Number.NaN, fresh: false, topUp: true },
])('an answer $hoursAgo h ago: fresh $fresh, asks for more $topUp', async ({ hoursAgo, fresh, topUp }) => {
  phone.shelf.setItem(KEY, String(NOW - hoursAgo * HOUR))
  const lease = await startApp()
  await lease.hydrateLease(true)
  expect([lease.isLeaseFresh(), lease.leaseNeedsTopUp()]).toEqual([fresh, topUp])
})

test('a stored time never replaces a newer answer', async () => {
  phone.shelf.setItem(KEY, String(NOW - 48 * HOUR))
  const lease = await startApp()
  const restored = lease.hydrateLease(true)
  lease.markAuthed()
  await restored
  expect(lease.isLeaseFresh()).toBe(true)
})

test('answers are stored every five minutes, at once when the native part has lost its copy', async () => {
  let nativeCopy = true
  const handedOver: number[] = []
  phone.nativeModules.NativeUnlock = {
    isLeaseFresh: () => nativeCopy,
    setUnlockLease: (end: number) => void handedOver.push((end - NOW - 24 * HOUR) / MINUTE),
  }
  const { markAuthed } = await startApp()
  for (const minute of [0, 4, 5, 6, -60]) {
    nativeCopy = minute !== 6
    vi.setSystemTime(NOW + minute * MINUTE)
    markAuthed()
  }
  expect(handedOver).toEqual([0, 5, 6, -60])
  await vi.advanceTimersByTimeAsync(0)
  expect(phone.shelf.getItem(KEY)).toBe(String(NOW - HOUR))
})
