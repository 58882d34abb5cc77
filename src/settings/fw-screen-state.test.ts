/*
 * Checks the shared firmware state through its setters and readers: whose update runs, how a
 * removal waits for it, and when subscribers wake. The store outlives each test, so the updating
 * module is cleared before every one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import * as fw from './fw-screen-state'

beforeEach(() => fw.setFwUpdating(null))

test('a hub is known by its id in any case, and only while a module is updated', () => {
  fw.setFwUpdating('7', 'AB12')
  expect(fw.isFwUpdatingHub('ab12')).toBe(true)
  // Without a module the hub id is dropped, even when one is handed in.
  fw.setFwUpdating(null, 'AB12')
  expect(fw.isFwUpdatingHub('AB12')).toBe(false)
})

test('removing a device waits for the end of its own update only', async () => {
  let end = () => {}
  const cancel = vi.fn(() => new Promise<void>(resolve => (end = resolve)))
  fw.setFwCanceller(cancel)
  fw.setFwUpdating('7')
  await fw.cancelFwUpdateOf('8')
  expect(cancel).not.toHaveBeenCalled()

  const removed = vi.fn()
  const removal = fw.cancelFwUpdateOf('7').then(removed)
  // Gives a removal that does not wait the chance to finish, which would show here.
  await Promise.resolve()
  expect(removed).not.toHaveBeenCalled()
  end()
  await removal
  expect(removed).toHaveBeenCalled()
})

test('the banner height is whole pixels, and the same height wakes nobody', () => {
  const woken = vi.fn()
  fw.setFwBannerHeight(-3.2)
  expect(fw.useFwScreen.getState().bannerHeight).toBe(0)
  const stop = fw.useFwScreen.subscribe(woken)
  // 47.6 is rounded to 48 and wakes the subscriber; the 48 after it changes nothing.
  fw.setFwBannerHeight(47.6)
  fw.setFwBannerHeight(48)
  expect(fw.useFwScreen.getState().bannerHeight).toBe(48)
  expect(woken).toHaveBeenCalledTimes(1)
  stop()
})
