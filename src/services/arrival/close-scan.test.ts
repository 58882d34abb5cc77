import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'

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
