import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { phone } from '../../../../simulator/phone/device'
import { type Home, newHome, seconds } from '../../../../simulator/test-world'

const LIST = 'GET /devices/4/allowlist/'
const CACHE = 'zemi-allowlist-cache'

let home: Home

beforeEach(() => {
  home = newHome()
})

async function startApp() {
  vi.resetModules()
  const { useStore } = await import('../../device-store')
  const lists = await import('./allowlists')
  await signInApp(home.server, '989121110001')
  await useStore.getState().fetchAll()
  return { ...lists, store: useStore.getState, api: useStore }
}

test('a hub’s list is kept for the next run, and brought to the hub every five minutes, though the clock is set back', async () => {
  const { store } = await startApp()
  const isDue = () => store()._allowlistSyncDue('4')
  expect(isDue()).toBe(true)
  await store()._syncAllowlist('4')
  vi.setSystemTime(Date.now() - 120_000)
  await seconds(299)
  expect(isDue()).toBe(false)
  await seconds(1)
  expect(isDue()).toBe(true)

  const next = await startApp()
  await next.hydrateAllowlistCache()
  expect(next.cachedAllowlist('4')).toBeDefined()
})

test('a list that comes after the sign-out is nobody’s', async () => {
  const { store, cachedAllowlist } = await startApp()
  const answer = home.server.hold(LIST)
  const sync = store()._syncAllowlist('4')
  await seconds(1)
  store().reset()
  answer()
  await sync
  expect([cachedAllowlist('4'), phone.shelf.getItem(CACHE)]).toEqual([undefined, null])
})

test('the new lists of many hubs leave room for the request of a hold', async () => {
  const { api, store, expectNewAllowlist } = await startApp()
  const [module] = store().modules
  for (let deviceId = 100; deviceId < 110; deviceId++) {
    home.server.disturb(`GET /devices/${deviceId}/allowlist/`, { lateMs: 1000 })
    expectNewAllowlist(api, { ...module!, id: String(deviceId), deviceId })
  }
  await seconds(0.5)
  const asked = home.server.requests.filter(({ path }) => /^.devices.10\d.allowlist/.test(path))
  expect(asked).toHaveLength(3)
})

test('damaged lists on the phone are fetched anew', async () => {
  phone.shelf.setItem(CACHE, JSON.stringify({ 4: { version: 9, blob: 7 } }))
  const { hydrateAllowlistCache, cachedAllowlist } = await startApp()
  await hydrateAllowlistCache()
  expect(cachedAllowlist('4')).toBeUndefined()
})
