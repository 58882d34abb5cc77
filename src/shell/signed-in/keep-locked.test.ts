import { beforeEach, expect, test, vi } from 'vitest'
import type { CredentialPrompt } from '@/platform'
import { phone } from '../../../simulator/phone/device'

const NOW = Date.parse('2026-03-01T10:00:00Z')

beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  phone.reset()
})

const settled = () => vi.advanceTimersByTimeAsync(0)

/** The signed-in app with its lock on; the prompt at the start is passed unless the phone refuses. */
async function startApp(appLockGraceMs = 60_000, authenticate?: CredentialPrompt['authenticate']) {
  vi.resetModules()
  const { credentials } = await import('@/platform')
  if (authenticate) credentials.authenticate = authenticate
  const { useSettings } = await import('@/settings/settings-store')
  const { useAppUnlocked } = await import('@/core/session/app-lock')
  const { keepLocked, unlockApp } = await import('./keep-locked')
  useSettings.setState({ appLock: true, appLockGraceMs })
  phone.untilAppEnds(keepLocked())
  await settled()
  return { isUnlocked: () => useAppUnlocked.getState().unlocked, unlockApp }
}

async function leaveFor(seconds: number) {
  phone.set({ appState: 'background' })
  await vi.advanceTimersByTimeAsync(seconds * 1000)
  phone.set({ appState: 'active' })
  await settled()
}

test.each([
  { grace: 60_000, away: 59, asks: false },
  { grace: 60_000, away: 60, asks: true },
  { grace: 0, away: 0, asks: true },
])('after $away s away with $grace ms of grace it asks: $asks', async ({ grace, away, asks }) => {
  const { isUnlocked } = await startApp(grace)
  expect(isUnlocked()).toBe(true)
  phone.set({ credential: 'refuse' })
  phone.set({ appState: 'inactive' })
  await vi.advanceTimersByTimeAsync(70_000)
  phone.set({ appState: 'active' })
  await settled()
  expect(isUnlocked()).toBe(true)

  await leaveFor(away)
  expect(isUnlocked()).toBe(!asks)
})

test.each([
  { page: 0, answer: 14, asks: false },
  { page: 0, answer: 15, asks: true },
  { page: 15, answer: 0, asks: true },
])('a question of the phone $page s after the lock, answered in $answer s, locks at once: $asks', async c => {
  const { isUnlocked } = await startApp(0)
  const { permissions } = await import('@/platform')
  phone.set({ credential: 'refuse' })
  await vi.advanceTimersByTimeAsync(c.page * 1000)
  phone.fault('permissions', 'hang before')
  void permissions.request(['bluetooth-scan'])
  await leaveFor(c.answer)
  expect(isUnlocked()).toBe(!c.asks)
})

test('where it locks at once, only a question of the phone lets somebody back in who has just passed it', async () => {
  const { isUnlocked } = await startApp(0)
  phone.set({ credential: 'refuse' })
  await leaveFor(5)
  expect(isUnlocked()).toBe(false)
})

test('setting the phone’s clock back doesn’t shorten an absence', async () => {
  const { isUnlocked } = await startApp()
  phone.set({ credential: 'refuse' })
  phone.set({ appState: 'background' })
  await vi.advanceTimersByTimeAsync(3_600_000)
  vi.setSystemTime(NOW)
  phone.set({ appState: 'active' })
  await settled()
  expect(isUnlocked()).toBe(false)
})

test('whoever gave up is asked again at the next return, however soon', async () => {
  phone.set({ credential: 'refuse' })
  const { isUnlocked } = await startApp()
  expect(isUnlocked()).toBe(false)
  phone.set({ credential: 'pass' })
  await leaveFor(5)
  expect(isUnlocked()).toBe(true)
})

test('whoever has left while the app started is asked when they return', async () => {
  phone.set({ appState: 'background' })
  const { isUnlocked } = await startApp()
  expect(isUnlocked()).toBe(false)
  await leaveFor(5)
  expect(isUnlocked()).toBe(true)
})

test('a question that the phone has lost keeps nobody out', async () => {
  let asked = 0
  const { isUnlocked, unlockApp } = await startApp(60_000, () =>
    ++asked === 1 ? new Promise(() => {}) : Promise.resolve({ success: true }),
  )
  await leaveFor(1)
  await unlockApp()
  expect(asked).toBe(1)
  await vi.advanceTimersByTimeAsync(1000)
  await unlockApp()
  expect(isUnlocked()).toBe(true)
})

test('the phone’s own page for the PIN is no absence, nor is its end a return', async () => {
  let asked = 0
  const { isUnlocked } = await startApp(0, async () => {
    const isPassed = ++asked > 1
    phone.set({ appState: 'background' })
    await new Promise(resolve => setTimeout(resolve, 5000))
    return { success: isPassed }
  })
  const answer = async () => {
    await vi.advanceTimersByTimeAsync(5000)
    phone.set({ appState: 'active' })
    await vi.advanceTimersByTimeAsync(30_000)
  }
  await answer()
  expect({ asked, unlocked: isUnlocked() }).toEqual({ asked: 1, unlocked: false })

  await leaveFor(5)
  await answer()
  expect({ asked, unlocked: isUnlocked() }).toEqual({ asked: 2, unlocked: true })
})

test('a finger that the phone knows only as its owner leaves doesn’t keep the app open', async () => {
  let asked = 0
  const { isUnlocked } = await startApp(60_000, async () => {
    if (++asked > 1) return { success: false }
    await new Promise(resolve => setTimeout(resolve, 1000))
    return { success: true }
  })
  phone.set({ appState: 'background' })
  await vi.advanceTimersByTimeAsync(3_600_000)
  phone.set({ appState: 'active' })
  await settled()
  expect({ asked, unlocked: isUnlocked() }).toEqual({ asked: 2, unlocked: false })
})

test('a question that fails only after the lock was switched off locks nothing any more', async () => {
  const { isUnlocked } = await startApp(60_000, async () => {
    await new Promise(resolve => setTimeout(resolve, 1000))
    return { success: false }
  })
  const { useSettings } = await import('@/settings/settings-store')
  const { useAppUnlocked } = await import('@/core/session/app-lock')
  useSettings.setState({ appLock: false })
  useAppUnlocked.setState({ unlocked: true })
  await vi.advanceTimersByTimeAsync(1000)
  expect(isUnlocked()).toBe(true)
})
