import { expect, test, vi } from 'vitest'
import { isTouched, touches } from './touches'

test('a finger counts as down for a while after the phone has taken its touch away', () => {
  vi.useFakeTimers()
  touches.onTouchStart()
  vi.advanceTimersByTime(500)
  touches.onTouchCancel()
  vi.advanceTimersByTime(1000)
  expect(isTouched()).toBe(true)
  vi.advanceTimersByTime(3000)
  expect(isTouched()).toBe(false)
})
