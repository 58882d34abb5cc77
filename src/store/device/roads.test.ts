import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { createHome, type Home } from '../../../simulator/home'
import { phone } from '../../../simulator/phone/device'

const SARA = '989121110001'
const NONCE = 'GET /devices/4/nonce/'

let home: Home
/** The hub of the entrance. */
let hub: ReturnType<Home['world']['addHub']>

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-03-01T10:00:00Z') })
  phone.reset()
  home = createHome()
  phone.join(home.world)
  hub = home.world.hubs.get(home.server.records.devices.find(({ id }) => id === 4)!.device_id.toLowerCase())!
})

const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)

async function startApp(number = SARA) {
  vi.resetModules()
  const { useStore } = await import('../device-store')
  const { useAuthStore } = await import('@/core/session/auth-store')
  const link = await import('@/ble/ble-link')
  await signInApp(home.server, number)
  await useStore.getState().fetchAll()
  return { store: useStore, auth: useAuthStore, ...link }
}
type App = Awaited<ReturnType<typeof startApp>>

/** One hold on the entrance, and what came of it. */
async function hold({ store }: App, forSeconds = 40) {
  const before = hub.pulses.length
  let isDone = false
  void store
    .getState()
    .toggleLock('4')
    .then(() => (isDone = true))
  await seconds(forSeconds)
  const { unlockResult, toast } = store.getState()
  return {
    moves: hub.pulses.length - before,
    isDone,
    told: unlockResult?.outcome,
    text: unlockResult?.message,
    toast,
  }
}

const openings = () =>
  home.server.records.events
    .filter(({ event_type, created_at }) => event_type === 'door_unlock' && Date.parse(created_at) >= START)
    .map(({ account, event_data }) => [account, event_data.method])
const START = Date.parse('2026-03-01T10:00:00Z')

test('an online hub opens through the server, one that the server lost over Bluetooth; the log shows both', async () => {
  const app = await startApp()
  expect(await hold(app)).toMatchObject({ moves: 1, told: undefined })
  hub.network.state = 2
  expect(await hold(app)).toMatchObject({ moves: 1, told: undefined })
  expect(openings()).toEqual([
    [1, 'remote'],
    [1, 'ble'],
  ])
})

test('a touch has opened the link: a silent server delays the door by no more than three seconds', async () => {
  const app = await startApp()
  await hold(app)
  hub.network.state = 2
  await hold(app)
  home.server.disturb(NONCE, 'lose')
  hub.network.state = 3
  app.warmForTap(hub.id, undefined, undefined, undefined)
  await seconds(0.5)
  expect(await hold(app, 3)).toMatchObject({ moves: 1 })
})
