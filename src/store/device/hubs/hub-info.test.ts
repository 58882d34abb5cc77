import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { hubKeyOf } from '@/model/records/module'
import { testHub } from '@/model/records/test-hub'
import { phone } from '../../../../simulator/phone/device'
import { newHome, type Server, START } from '../../../../simulator/test-world'

const HUB = hubKeyOf('40D3E521')

let server: Server

beforeEach(() => {
  server = newHome().server
})

async function startStore() {
  vi.resetModules()
  const { useStore } = await import('../../device-store')
  await signInApp(server, '989121110001')
  useStore.setState({ modules: [testHub({ id: 4, device_id: HUB })] })
  return useStore
}

const BOOT = '1.0.500.40960.3'
/** What the hub says: counts of its sensor by frames, age in seconds and epoch. */
const info = (frames: number, age: number | '-', epoch: number) =>
  `hub|f25|s${frames}.0.0.${age}.2900.1.1.1.0.${epoch}|r${BOOT}|a3`

const settled = () => vi.advanceTimersByTimeAsync(10)
const bodies = (request: string) => server.seen(request).map(({ body }) => body)

test('a sensor counts as heard when the hub says so, not when it only tells how long it runs', async () => {
  const store = await startStore()
  const told = (text: string, uptime: number) => {
    store.getState()._onFwSeen(HUB, 25, 0, 1, text, BOOT, uptime)
    return store.getState().sensorSeen[HUB]?.heardAt
  }
  expect(told(info(5, 60, 7), 900)).toBe(START - 60_000)
  vi.setSystemTime(START + 100_000)
  // The hub has just started: its age is its uptime.
  expect(told(info(5, 100, 7), 100)).toBe(START - 60_000)
  expect(told(info(6, 100, 7), 100)).toBe(START)
  expect(told(info(1, '-', 8), 100)).toBeUndefined()
})

test('the server hears of a sensor and its end once, unless the hub tells it', async () => {
  const store = await startStore()
  const tell = (text: string, net: 1 | 3 = 1) => {
    store.getState()._onFwSeen(HUB, 25, 0, net, text, BOOT, 900)
    return settled()
  }
  await tell(info(5, 60, 7), 3)
  expect(bodies('POST /devices/4/sensor-report/')).toEqual([])
  await tell(info(6, 60, 7))
  await tell(info(6, 70, 7))
  await tell('hub|f25')
  await tell('hub|f25')
  expect(bodies('POST /devices/4/sensor-report/')).toMatchObject([
    { stats: { frames: 6 }, uptime: 900, events: [{ reason: 'sensor_paired', epoch: 7 }] },
    { events: [{ reason: 'sensor_unpaired', epoch: 7 }] },
  ])
  expect(store.getState().sensorSeen[HUB]).toBeUndefined()
})

test('new versions are kept on the phone and told to the server, old ones not again', async () => {
  const store = await startStore()
  const tell = (firmware: number, list: number, fresh = true) => {
    store.getState()._onFwSeen(HUB, firmware, list, 1, 'hub|a3', BOOT, 60, fresh)
    return settled()
  }
  await tell(25, 4)
  await tell(25, 4)
  await tell(1, 4)
  await tell(26, 0, false)
  expect(bodies('POST /devices/4/fw-version/')).toMatchObject([
    { version: 25, allowlist_version: 4, allowlist_format: 3, boot: BOOT, uptime: 60 },
    { version: 26, allowlist_version: 0 },
  ])
  expect(JSON.parse(phone.shelf.getItem('zemi-device-fw') ?? '')).toEqual({ [HUB]: 26 })
})
