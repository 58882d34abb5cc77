import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { phone } from '../../../simulator/phone/device'
import { newHome, type Server, START } from '../../../simulator/test-world'

const HUBS = [{ deviceId: 4, canonicalId: '40D3E521' }]
const UNLOCKS = 'POST /devices/4/ble_event/'

let server: Server

beforeEach(() => {
  server = newHome().server
})

async function startApp() {
  vi.resetModules()
  const app = await import('../ble-index')
  await signInApp(server, '989121110001')
  return app
}

/** What widgets and tags have opened while the app was closed. */
function opened(...unlocks: { id?: string; canonicalId?: string; at?: number; parking?: boolean }[]) {
  const pending = unlocks.map(unlock => ({
    id: 'u',
    canonicalId: '40d3e521',
    at: START - 1000,
    parking: false,
    ...unlock,
  }))
  phone.nativeUnlock.keep({ pending })
}
const pendingIds = () => phone.nativeUnlock.kept.pending.map(({ id }) => id)
const sent = () => server.seen(UNLOCKS).map(({ account, body }) => [account, body])

test('what a widget opened is logged once, when its hub is known', async () => {
  const app = await startApp()
  opened({ id: 'a', parking: true }, { id: 'b', at: 0 }, { id: 'c', canonicalId: '50e5fa38' })
  await app.reconcileUnlockLog(HUBS)
  const at = (time: number) => new Date(time).toISOString()
  expect(sent()).toMatchObject([
    [1, { client_event_id: 'native-a', at: at(START - 1000), target: 'garage' }],
    [1, { client_event_id: 'native-b', at: at(START) }],
  ])
  expect(pendingIds()).toEqual(['c'])

  vi.setSystemTime(START + 31 * 86_400_000)
  await app.reconcileUnlockLog(HUBS)
  expect(sent()).toHaveLength(2)
  expect(pendingIds()).toEqual([])
})

test('an unlock that the phone could not store stays with the native part', async () => {
  const app = await startApp()
  opened({ id: 'a' })
  phone.fault('storage', 'fail before', { times: 9 })
  await app.reconcileUnlockLog(HUBS)
  expect(pendingIds()).toEqual(['a'])
  phone.faults.clear()
  await app.reconcileUnlockLog(HUBS)
  expect(sent()).toHaveLength(1)
})

test('at a sign-out the openings go to the account that leaves, even when a fold was under way', async () => {
  const app = await startApp()
  const { useAuthStore } = await import('@/core/session/auth-store')
  opened({ id: 'a' }, { id: 'b' }, { id: 'c', canonicalId: '50e5fa38' })
  const folded = app.reconcileUnlockLog(HUBS)
  const adopted = app.adoptNativeUnlocks(HUBS, 1)
  app.clearNativeAccountState()
  useAuthStore.getState().logout()
  await Promise.all([folded, adopted])
  expect(pendingIds()).toEqual([])

  await signInApp(server, '989121110002')
  await app.reconcileUnlockLog(HUBS)
  expect(sent()).toEqual([])
  useAuthStore.getState().logout()
  vi.setSystemTime(START + 60_000)
  await signInApp(server, '989121110001')
  await app.flushUnlockLog()
  expect(sent()).toMatchObject([
    [1, { client_event_id: 'native-a' }],
    [1, { client_event_id: 'native-b' }],
  ])
})

test('openings of nobody are dropped', async () => {
  const app = await startApp()
  opened({ id: 'a' })
  await app.adoptNativeUnlocks(HUBS, undefined)
  expect(pendingIds()).toEqual([])
  await app.flushUnlockLog()
  expect(sent()).toEqual([])
})
