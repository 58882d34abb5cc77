import { beforeEach, expect, test, vi } from 'vitest'
import { testHub } from '@/model/records/test-hub'
import { useStore } from '../../device-store'
import { deriveNotifications } from './messages'

beforeEach(() => {
  vi.useFakeTimers()
})

test.each([
  [40, 2400],
  [41, 2450],
  [100, 5400],
])('a toast of %i letters stays for %i ms', (length, ms) => {
  useStore.getState().showToast('a'.repeat(length))
  vi.advanceTimersByTime(ms - 1)
  expect(useStore.getState().toast).toHaveLength(length)
  vi.advanceTimersByTime(1)
  expect(useStore.getState().toast).toBeNull()
})

test('a toast that replaces another stays for its own whole time', () => {
  const { showToast } = useStore.getState()
  showToast('Saved')
  vi.advanceTimersByTime(2000)
  showToast('Removed')
  vi.advanceTimersByTime(2399)
  expect(useStore.getState().toast).toBe('Removed')
  vi.advanceTimersByTime(1)
  expect(useStore.getState().toast).toBeNull()
})

test('a hub without a name has a notice until it gets one, and a read one stays read', () => {
  const unnamed = testHub({ name: 'Device A1B2C3D4' })
  const first = deriveNotifications([unnamed, testHub({ id: 5 })], [])
  expect(first).toMatchObject([{ id: 'setup-4', unread: true }])
  useStore.setState({ notifications: first })
  useStore.getState().clearNotifs()
  const read = useStore.getState().notifications
  expect(deriveNotifications([unnamed], read)).toMatchObject([{ id: 'setup-4', unread: false }])
  expect(deriveNotifications([testHub()], read)).toEqual([])
})
