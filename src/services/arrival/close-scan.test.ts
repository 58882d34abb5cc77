import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'
import { RUNNING_BUNDLE } from '../../../simulator/phone/system'
import { createWorld } from '../../../simulator/world'

beforeEach(() => {
  phone.reset()
  vi.resetModules()
})

const failing = () => {
  throw new Error('The scanner is gone.')
}

test.each([
  ['can', phone.closeScan.module, true, false, 'battery settings'],
  ['lacks the scanner', null, null, null, 'app settings'],
  ['has an older scanner', {}, null, null, 'app settings'],
  [
    'has a broken one',
    { isBatteryOptimized: failing, requestBatteryExemption: failing },
    null,
    null,
    'app settings',
  ],
])('battery saving is ended where the phone %s', async (_, module, before, after, page) => {
  phone.nativeModules.CloseScan = module
  const { endBatterySaving, isBatteryOptimized } = await import('./close-scan')
  expect(isBatteryOptimized()).toBe(before)
  endBatterySaving()
  expect(phone.opened.at(-1)).toBe(page)
  expect(isBatteryOptimized()).toBe(after)
})

test('an update waits while the phone asks about battery saving, and starts when the app is left', async () => {
  vi.useFakeTimers()
  phone.join(createWorld())
  phone.nativeModules.CloseScan = phone.closeScan.module
  const { wireForegroundOta } = await import('@/core/update-policy/bundle')
  const { endBatterySaving } = await import('./close-scan')
  const settled = () => vi.advanceTimersByTimeAsync(0)
  wireForegroundOta()
  phone.set({ newestBundle: 'b2', appState: 'background' })
  phone.set({ appState: 'active' })
  await settled()
  endBatterySaving()
  await settled()
  expect(phone.shelf.getItem(RUNNING_BUNDLE)).toBeNull()
  phone.set({ appState: 'background' })
  await settled()
  expect(phone.shelf.getItem(RUNNING_BUNDLE)).toBe('b2')
})
