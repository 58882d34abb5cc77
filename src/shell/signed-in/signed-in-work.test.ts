import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import type { Hub } from '../../../simulator/hub'
import { phone } from '../../../simulator/phone/device'
import { newHome, type Server, type World } from '../../../simulator/test-world'

// The router runs in a browser or on a phone only.
vi.mock('expo-router', () => ({ router: {} }))

const SARA = '989121110001'
const NEDA = '989121110003'
const LOAD = 'GET /devices/'
const REGISTER = 'POST /devices/register_key/'
const HOURS = 'GET /devices/5/hours_table/'
const CODES = 'secure.zemi-keypad-tables'

let server: Server
let world: World

beforeEach(() => {
  ;({ server, world } = newHome())
})

const passed = (ms = 0) => vi.advanceTimersByTimeAsync(ms)

/** The app with somebody signed in, before any of the work begins. */
async function startApp(account = SARA) {
  vi.resetModules()
  const { startSignedInWork } = await import('./signed-in-work')
  const { useStore } = await import('@/store/device-store')
  await signInApp(server, account)
  return {
    modules: () => useStore.getState().modules.map(({ name }) => name),
    heartbeats: () => useStore.getState().modules.map(({ lastHeartbeat }) => lastHeartbeat),
    person: (id: string) => useStore.getState().users.find(user => user.id === id),
    store: useStore.getState,
    /** Its person comes to a hub where the phone has no network either. */
    async holdOffline(hub: Hub, moduleId: string) {
      server.offline = true
      hub.rssi = -60
      void useStore.getState().toggleLock(moduleId)
      await passed(20_000)
    },
    work() {
      const stop = startSignedInWork()
      phone.untilAppEnds(stop)
      return stop
    },
  }
}

/** One that has lost its network, and that the phone doesn't hear yet. */
async function hubWithoutNetwork(id: string) {
  const hub = world.hub(id)
  hub.network.state = 2
  hub.rssi = null
  await passed(400_000)
  return hub
}

test('a start with an expired token loads the hubs, and then gets the phone’s key registered', async () => {
  const app = await startApp()
  server.expireTokens()
  app.work()
  await passed(1000)
  expect(app.modules()).toEqual(['Building', 'Garage'])
  expect(server.seen(REGISTER).map(({ status }) => status)).toEqual([401, 200])
})

test('a server that takes no key at first gets it while the app stays open', async () => {
  const app = await startApp()
  server.disturb(REGISTER, 'lose', 2)
  app.work()
  await passed(30_000)
  expect(server.records.keys).toHaveLength(0)
  await passed(35_000)
  expect(server.records.keys).toHaveLength(1)
  // A list from before wouldn't have it.
  expect(server.seen('GET /devices/4/allowlist/')).toHaveLength(1)
})

test('the hubs are asked for after the phone’s own memory, and not any more once somebody has left', async () => {
  const app = await startApp()
  phone.fault('storage', 'late before', { ms: 500, times: 20 })
  const stop = app.work()
  await passed(400)
  expect(server.seen(LOAD)).toEqual([])
  stop()
  await passed(20_000)
  expect(server.seen(LOAD)).toEqual([])
})

test('a return to the app loads once, and a lost connection that returns only makes up for what was missed', async () => {
  const app = await startApp()
  app.work()
  await passed(1000)
  const count = () => [server.seen(LOAD).length, server.seen(REGISTER).length]
  expect(count()).toEqual([1, 1])
  phone.set({ appState: 'background' })
  phone.set({ appState: 'active' })
  await passed(1000)
  expect(count()).toEqual([2, 2])

  phone.set({ online: true })
  await passed(1000)
  expect(count()).toEqual([2, 2])
  phone.set({ online: false })
  phone.set({ online: true })
  phone.set({ online: null })
  phone.set({ online: true })
  await passed(1000)
  expect(count()).toEqual([2, 3])
})

test('a hub that the server hears counts as online however long the app is open, whatever the page', async () => {
  const app = await startApp()
  app.work()
  await passed(1000)
  const { isCloudOnline } = await import('@/model/records/heartbeat')
  for (let minute = 0; minute < 5; minute++) {
    await passed(60_000)
    expect(app.heartbeats().map(at => isCloudOnline(at, Date.now()))).toEqual([true, true])
  }
  const asked = server.seen(LOAD).length
  phone.set({ appState: 'background' })
  await passed(300_000)
  expect(server.seen(LOAD)).toHaveLength(asked)
})

test('what others change reaches an app that stays open, and keeps no hold waiting for a server that is silent', async () => {
  const app = await startApp()
  app.work()
  await passed(1000)
  const { useStore } = await import('@/store/device-store')
  const { selectedHouse } = await import('@/store/house-store')
  server.records.devices[0]!.name = 'Street'
  server.records.houses[0]!.name = 'Summer house'
  server.disturb(LOAD, 'hang', 12)
  for (let second = 0; second < 600; second++) {
    await passed(1000)
    expect(useStore.getState().accessRefreshing).toBe(false)
  }
  expect(app.modules()).toEqual(['Building', 'Garage'])
  server.calm()
  await passed(300_000)
  expect(app.modules()).toEqual(['Street', 'Garage'])
  expect(selectedHouse()?.name).toBe('Summer house')
})

test('whoever has no door yet sees the first one while the app stays open', async () => {
  const { devices } = server.records
  const theirs = devices.splice(0)
  const app = await startApp()
  app.work()
  await passed(1000)
  expect(app.modules()).toEqual([])
  devices.push(...theirs)
  await passed(360_000)
  expect(app.modules()).toEqual(['Building', 'Garage'])
})

test('a new phone opens a hub that it has never been at, though neither of them has network there', async () => {
  const hub = await hubWithoutNetwork('40d3e521')
  const app = await startApp()
  app.work()
  await passed(5000)
  await app.holdOffline(hub, '4')
  expect(hub.pulses).toHaveLength(1)
})

test('a guest with hours opens a hub without network after a power cut, some minutes after they were online', async () => {
  const hub = await hubWithoutNetwork('50e5fa38')
  hub.restart()
  const app = await startApp(NEDA)
  app.work()
  await passed(1_200_000)
  server.offline = true
  const asked = server.seen(HOURS).length
  await passed(240_000)
  expect(server.seen(HOURS), 'asked for without network').toHaveLength(asked)
  await app.holdOffline(hub, '5')
  expect(hub.pulses).toHaveLength(1)
})

test('codes that were changed on the street reach a hub without network, though the phone has none there', async () => {
  const hub = await hubWithoutNetwork('50e5fa38')
  const app = await startApp()
  app.work()
  await passed(60_000)
  server.records.keypadReleases.set(5, 0)
  void app.store().reloadAfterChange()
  await passed(1000)
  expect(phone.shelf.getItem(CODES)).toContain('blob')
  await app.holdOffline(hub, '5')
  expect(hub.keypads.table.version).toBeGreaterThan(0)
  app.store().reset()
  await passed(1000)
  expect([CODES, 'zemi-allowlist-cache'].map(key => phone.shelf.getItem(key))).toEqual([null, null])
})

test.each([HOURS, 'GET /devices/5/keypad_table/'])(
  'a hub that has lost the time learns none from an answer on which the phone has slept: %s',
  async request => {
    const hub = await hubWithoutNetwork('50e5fa38')
    server.records.keypadReleases.set(5, 0)
    const answer = server.hold(request)
    const app = await startApp()
    app.work()
    await passed(3000)
    vi.setSystemTime(Date.now() + 3 * 3_600_000)
    server.offline = true
    answer()
    hub.restart()
    await app.holdOffline(hub, '5')
    expect(hub.clockOffset).toBeNull()
  },
)

test('a load that found no server is made up for within a minute of its return, though the phone was never offline', async () => {
  const app = await startApp()
  server.offline = true
  app.work()
  await passed(90_000)
  expect(app.modules()).toEqual([])
  server.offline = false
  await passed(61_000)
  expect(app.modules()).toEqual(['Building', 'Garage'])
})

test('a phone that had no permission, no token or no network at first still gets notices later', async () => {
  const app = await startApp()
  const addresses = () => server.records.pushAddresses.length
  const { useAppUnlocked } = await import('@/core/session/app-lock')
  const { useSettings } = await import('@/settings/settings-store')
  useSettings.setState({ appLock: true })
  phone.set({ granted: [], answer: 'denied' })
  app.work()
  await passed(1000)
  expect(phone.now.asked, 'before the app lock is passed').toEqual([])
  useAppUnlocked.getState().setUnlocked(true)
  await passed()
  expect(phone.now.asked).toEqual(['notifications'])
  phone.set({ appState: 'background' })
  phone.set({ granted: ['notifications'] })
  phone.fault('push token', 'hang before')
  phone.set({ appState: 'active' })
  await passed(60_000)
  phone.set({ appState: 'background' })
  server.disturb('POST /notifications/register/', 'lose')
  phone.set({ appState: 'active' })
  await passed(1000)
  expect(server.seen('POST /notifications/register/')).toHaveLength(1)
  expect(addresses()).toBe(0)

  phone.set({ online: false })
  phone.set({ online: true })
  await passed(1000)
  expect(addresses()).toBe(1)
})

test('access that ends while the app is open is told as ended, also without network', async () => {
  const guest = server.records.devices.flatMap(({ grants }) => grants).find(({ account }) => account === 3)!
  guest.valid_until = '2026-03-01T10:05:00Z'
  const app = await startApp()
  app.work()
  await passed(1000)
  server.offline = true
  await passed(240_000)
  expect(app.person('3')?.expiredAccess).toBeUndefined()
  await passed(60_000)
  expect(app.person('3')?.expiredAccess).toEqual(['5'])
})
