import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'

const KEY = 'ota.lastError'

beforeEach(() => {
  vi.resetModules()
  phone.reset()
})

test.each([
  [{ response: { status: 503 }, message: 'Request failed' }, 'check:503'],
  [new Error('No update: خطا ۵'), 'check:No update: ? ?'],
  [new Error('x'.repeat(200)), `check:${'x'.repeat(114)}`],
  [null, 'check:unknown'],
])('%o is told as %s', async (error, text) => {
  const { recordOtaError, getOtaErrorHeader } = await import('./ota-breadcrumb')
  recordOtaError('check', error)
  expect(getOtaErrorHeader()).toBe(text)
})

test('it outlives a restart until its own stage succeeds', async () => {
  phone.shelf.setItem(KEY, 'check:503')
  const { clearOtaError, getOtaErrorHeader } = await import('./ota-breadcrumb')
  expect(getOtaErrorHeader()).toBe('')
  await vi.waitFor(() => expect(getOtaErrorHeader()).toBe('check:503'))
  clearOtaError('policy')
  expect(getOtaErrorHeader()).toBe('check:503')
  clearOtaError('check')
  expect([getOtaErrorHeader(), phone.shelf.getItem(KEY)]).toEqual(['', null])
})
