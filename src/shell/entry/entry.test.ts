import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'

const ENABLE = 'android.bluetooth.adapter.action.REQUEST_ENABLE'
const PANEL = 'android.settings.panel.action.INTERNET_CONNECTIVITY'

beforeEach(() => {
  vi.useFakeTimers()
  phone.reset()
})

async function startApp() {
  phone.opened.length = 0
  vi.resetModules()
  const { useAppUnlocked } = await import('@/core/session/app-lock')
  useAppUnlocked.getState().setUnlocked(true)
  const { useSettings } = await import('@/settings/settings-store')
  const { whenRestored } = await import('@/lib/saved-store')
  await whenRestored(useSettings)
  return { ...(await import('./bluetooth-on-entry')), lock: useAppUnlocked.getState().setUnlocked }
}

/** The questions that a start of the app put to the person. */
async function enter() {
  const before = phone.now.asked.length
  phone.set({ bluetooth: 'PoweredOff' })
  const { bluetoothEntryStep } = await startApp()
  const outcome = await bluetoothEntryStep()
  return { outcome, permission: phone.now.asked.length > before, power: phone.opened.includes(ENABLE) }
}

test.each([
  {
    answer: 'granted',
    first: { outcome: undefined, permission: true, power: true },
    next: { outcome: undefined, permission: false, power: true },
  },
  {
    answer: 'denied',
    first: { outcome: undefined, permission: true, power: false },
    next: { outcome: undefined, permission: false, power: false },
  },
  {
    answer: 'never-ask-again',
    first: { outcome: 'blocked', permission: true, power: false },
    next: { outcome: 'blocked', permission: false, power: false },
  },
] as const)('whoever answers "$answer" is asked for Bluetooth once', async ({ answer, first, next }) => {
  phone.set({ granted: [], answer })
  expect(await enter()).toEqual(first)
  phone.set({ asked: [] })
  expect(await enter()).toEqual(next)
  phone.set({ granted: ['bluetooth-scan', 'bluetooth-connect'] })
  expect(await enter()).toMatchObject({ outcome: undefined, power: true })
})

test('Bluetooth that was switched off meanwhile is asked for again, but not after a no', async () => {
  const { bluetoothEntryStep, recheckBluetoothOnResume, lock } = await startApp()
  const asks = async () => {
    phone.opened.length = 0
    await recheckBluetoothOnResume()
    return phone.opened.includes(ENABLE)
  }
  phone.set({ bluetooth: 'PoweredOff', answer: 'denied' })
  expect(await asks()).toBe(false)
  phone.set({ bluetooth: 'PoweredOn' })
  await bluetoothEntryStep()
  phone.set({ bluetooth: 'PoweredOff' })
  lock(false)
  expect(await asks()).toBe(false)
  lock(true)
  expect([await asks(), await asks()]).toEqual([true, false])
})

test('the internet panel gives way to the app’s settings on a phone without one', async () => {
  await startApp()
  const { openNetworkSettings } = await import('./internet-on-entry')
  const { systemPages } = await import('@/platform')
  await openNetworkSettings()
  vi.spyOn(systemPages, 'sendIntent').mockRejectedValue(new Error('no such page'))
  await openNetworkSettings()
  expect(phone.opened).toEqual([PANEL, 'app settings'])
})

test.each([
  {
    name: 'two loads in a row',
    loads: [
      [100, 900],
      [1000, 2000],
    ],
    doneAt: 2400,
  },
  { name: 'no load', loads: [], doneAt: 5000 },
  { name: 'an endless load', loads: [[100, 60_000]], doneAt: 5000 },
])('with $name the first load counts as done after $doneAt ms', async ({ loads, doneAt }) => {
  await startApp()
  const { afterFirstLoad } = await import('./first-load-done')
  const { useStore } = await import('@/store/device-store')
  const start = Date.now()
  let end = 0
  afterFirstLoad(() => {
    end = Date.now() - start
  })
  for (const [from, to] of loads) {
    setTimeout(() => useStore.setState({ loading: true }), from)
    setTimeout(() => useStore.setState({ loading: false }), to)
  }
  await vi.advanceTimersByTimeAsync(10_000)
  expect(end).toBe(doneAt)
})
