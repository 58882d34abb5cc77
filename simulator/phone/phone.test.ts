import { expect, test, vi } from 'vitest'
import { memoryShelf, Phone, phone } from './device'

const startApp = async () => {
  vi.resetModules()
  return import('@/platform')
}

test('a restarted app finds its storage and keys, and the old one hears nothing more', async () => {
  const before = await startApp()
  const heard = vi.fn()
  before.appState.subscribe(heard)
  await before.storage.setItem('a', '1')
  await before.secureKeys?.generateKey('key', false)

  const after = await startApp()
  phone.set({ appState: 'background' })

  expect(await after.storage.getItem('a')).toBe('1')
  expect(await after.secureStorage.getItem('a')).toBeNull()
  expect(after.secureKeys?.hasKey('key')).toBe(true)
  expect(after.appState.current()).toBe('background')
  expect(heard).not.toHaveBeenCalled()
})

test('the back key asks the last listener first, and goes on until one has handled it', async () => {
  const { backButton } = await startApp()
  const asked: string[] = []
  backButton.subscribe(() => asked.push('page') > 0)
  const stop = backButton.subscribe(() => asked.push('sheet') < 0)
  expect(phone.pressBack()).toBe(true)
  stop()
  phone.pressBack()
  expect(asked).toEqual(['sheet', 'page', 'page'])
})

test('the credential prompt stays as it was set when the page is loaded again', () => {
  const shelf = memoryShelf()
  new Phone(shelf).set({ credential: 'refuse' })
  expect(new Phone(shelf).now.credential).toBe('refuse')
})
