import { beforeEach, expect, test, vi } from 'vitest'
import { useStore } from '../../device-store'

beforeEach(() => {
  vi.useFakeTimers()
})

test('a hub that is heard for the first time shows at once, and then notable changes in batches', () => {
  const written: (number | undefined)[] = []
  useStore.subscribe(({ bleRssi }) => written.push(bleRssi['4']?.rssi))
  const hear = (rssi: number, afterMs: number) => {
    vi.advanceTimersByTime(afterMs)
    useStore.getState().setBleRssi('4', rssi)
  }
  hear(-70, 0)
  hear(-71, 200)
  hear(-75, 100)
  hear(-80, 100)
  expect(written).toEqual([-70])
  vi.advanceTimersByTime(150)
  expect(written).toEqual([-70, -80])
  hear(-81, 500)
  vi.advanceTimersByTime(250)
  expect(written).toEqual([-70, -80, -81])
})
