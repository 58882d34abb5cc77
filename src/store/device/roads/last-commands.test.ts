import { beforeEach, expect, test, vi } from 'vitest'
import { testHub } from '@/model/records/test-hub'
import { phone } from '../../../../simulator/phone/device'
import { noteCommand, sinceLastCommand } from './last-commands'

const NOW = Date.parse('2026-03-01T10:00:00Z')
const HOUR = 3_600_000

beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  phone.reset()
})

test('the newest command counts, also after the clock was set back, unless it surely moved nothing', () => {
  const hub = testHub()
  const ago = () => sinceLastCommand(hub, true, Date.now())
  noteCommand(hub.id, true)
  vi.setSystemTime(NOW - HOUR)
  const takeBack = noteCommand(hub.id, true)
  expect(ago()).toBe(0)
  // A widget reports late what it did before.
  noteCommand(hub.id, true, NOW - 2 * HOUR)
  expect(ago()).toBe(0)
  takeBack()
  expect(ago()).toBe(HOUR)
})
