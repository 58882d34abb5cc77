import { expect, test } from 'vitest'
import { translate } from '@/i18n/i18n'
import { autoCloseSummary } from '@/model/doors/auto-close-rules'
import type { AutoCloseRecord, DeviceRecord } from '@/model/records/device-record'
import { testDoor, testHub } from '@/model/records/test-hub'
import { autoCloseLine, autoCloseValue } from './auto-close-texts'

const NOW = Date.parse('2026-03-01T10:00:00Z')
const running = { available: true, eligible: true, enabled: true, secs: 180, key_on_lock: true }

/** What is said of a gate that closes by itself, but for what the case changes. */
function texts(auto: AutoCloseRecord, sent: Partial<DeviceRecord>) {
  const gate = testDoor(7, 'parking', 3, { auto_close: { ...running, ...auto } })
  const online = new Date(NOW).toISOString()
  const hub = testHub({ endpoints: [gate], sensor_endpoint: 7, last_heartbeat: online, ...sent })
  const summary = autoCloseSummary([hub], NOW)
  const t = translate.bind(null, 'en')
  return [autoCloseValue(summary, t), autoCloseLine(summary, t)]
}

const ABOUT = 'Zemi sends the close command after a time you set'
const OFFLINE = 'Your Zemi device is not on Wi-Fi'

test.each([
  { auto: {}, says: ['On · 3 min', ABOUT] },
  { auto: { secs: 90 }, says: ['On · 90 s', ABOUT] },
  { auto: { enabled: false }, says: ['Off', ABOUT] },
  { auto: {}, sent: { last_heartbeat: null }, says: ['On · 3 min', OFFLINE] },
  { auto: { enabled: false }, sent: { last_heartbeat: null }, says: [undefined, OFFLINE] },
  {
    auto: { key_on_lock: false },
    says: ['On · 3 min', 'Setup not finished. Give the key to the Zemi device.'],
  },
  {
    auto: { last_missed: { at: '2026-03-01T09:00:00Z', reason: 'no_answer' } },
    says: ['On · 3 min', 'Close command sent, no answer'],
  },
])('the row of gates that close by themselves says $says', ({ auto, sent = {}, says }) => {
  expect(texts(auto, sent)).toEqual(says)
})
