import { expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'
import { withoutPrivateData } from './crash-reports'

test('the first page waits for the stored sign-in, also when another read has failed before', async () => {
  phone.reset()
  phone.shelf.setItem('secure.auth-tokens', JSON.stringify({ access: 'a', refresh: 'r' }))
  vi.useFakeTimers()
  const { restore } = await import('./restore')
  const { tokens } = await import('@/core/session/sign-in-storage')
  phone.fault('storage', 'late before', { ms: 700, times: 4 })
  phone.fault('storage', 'fail before')
  const restored = vi.fn()
  restore().then(restored)
  await vi.advanceTimersByTimeAsync(600)
  expect(restored).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(3000)
  expect(restored).toHaveBeenCalled()
  expect(tokens.access()).toBe('a')
})

test.each([
  ['says signed out', { isAuthenticated: false }, undefined],
  ['says signed in', { isAuthenticated: true }, 'a'],
  ['is missing', null, 'a'],
])('when the sign-in that the phone keeps %s, the token left is %3$s', async (_, state, token) => {
  phone.reset()
  vi.resetModules()
  phone.shelf.setItem('secure.auth-tokens', JSON.stringify({ access: 'a', refresh: 'r' }))
  if (state) phone.shelf.setItem('secure.auth-storage', JSON.stringify({ state, version: 0 }))
  const { restore } = await import('./restore')
  const { tokens } = await import('@/core/session/sign-in-storage')
  await restore()
  expect(tokens.access()).toBe(token)
  expect(phone.shelf.getItem('secure.auth-tokens') === null).toBe(token === undefined)
})

test('somebody whose sign-in the phone can read only later finds all that they have left', async () => {
  phone.reset()
  vi.resetModules()
  vi.useFakeTimers()
  const state = { user: { id: 1 }, isAuthenticated: true }
  phone.shelf.setItem('secure.auth-storage', JSON.stringify({ state, version: 0 }))
  const houses = JSON.stringify({ state: { houses: [{ id: 1, name: 'Yas Alley' }] }, version: 0 })
  phone.shelf.setItem('zemi-house', houses)
  const { secureStorage } = await import('@/platform')
  const read = vi.spyOn(secureStorage, 'getItem').mockRejectedValue(new Error('busy'))
  const { restore } = await import('./restore')
  const { useAuthStore } = await import('@/core/session/auth-store')
  void restore()
  await vi.advanceTimersByTimeAsync(10_000)
  read.mockRestore()
  await vi.advanceTimersByTimeAsync(15_000)
  expect(useAuthStore.getState().isAuthenticated).toBe(true)
  expect(phone.shelf.getItem('zemi-house')).toBe(houses)
})

test.each([
  [{ category: 'console', data: { arguments: ['name'] } }, null],
  [{ category: 'touch', message: 'We sent a code to 0912…' }, null],
  [{ category: 'ui.multiClick', message: '7' }, null],
  [
    { category: 'xhr', data: { url: 'https://a.test/users/?phone=98912', status_code: 200 } },
    { category: 'xhr', data: { url: 'https://a.test/users/', status_code: 200 } },
  ],
  [{ category: 'navigation' }, { category: 'navigation' }],
])('of the breadcrumb %o a crash report keeps %o', (crumb, kept) => {
  expect(withoutPrivateData(crumb)).toEqual(kept)
})
