import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { hubKeyOf } from '@/model/records/module'
import { phone } from '../../simulator/phone/device'
import { household } from '../../simulator/server'
import { newHome, type Server } from '../../simulator/test-world'

const SARA = '989121110001'
const NEDA = '989121110003'
const BUILDING = hubKeyOf('40D3E521')

let server: Server

beforeEach(() => {
  server = newHome(household).server
})

async function startApp() {
  vi.resetModules()
  const { useStore } = await import('./device-store')
  const { useAuthStore } = await import('@/core/session/auth-store')
  const { useSettings } = await import('@/settings/settings-store')
  const { useHouseStore } = await import('./house-store')
  const { useLangStore } = await import('@/i18n/i18n')
  await signInApp(server, SARA)
  return {
    store: useStore,
    auth: useAuthStore,
    settings: useSettings,
    houses: useHouseStore,
    lang: useLangStore,
  }
}

const passed = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const names = (state: { modules: { name: string }[] }) => state.modules.map(({ name }) => name)

test('whoever signs out during a slow load leaves nothing to the next one', async () => {
  const { store, auth } = await startApp()
  await store.getState().fetchAll()
  store.getState()._onFwSeen(BUILDING, 22, 0)
  store.getState()._onDoorSeen(BUILDING, { open: true, paired: true }, false)
  store.getState().setNearPrompt({ moduleId: '4', onResult: () => {} })
  store.getState().showToast('Saved')
  const unlock = { id: 'a', canonicalId: BUILDING, at: Date.now(), parking: false }
  phone.nativeUnlock.keep({ pending: [unlock, { ...unlock, id: 'b', canonicalId: 'ffffffff' }] })
  const answer = server.hold('GET /devices/')
  void store.getState().fetchAll()
  await passed()

  store.getState().reset()
  auth.getState().logout()
  await signInApp(server, NEDA)
  expect(store.getState()).toMatchObject({
    modules: [],
    users: [],
    activity: [],
    deviceFw: {},
    deviceDoor: {},
    nearPrompt: null,
    loading: false,
    toast: 'Saved',
  })
  answer()
  await passed(5000)
  expect(store.getState()).toMatchObject({ modules: [], activitySettled: false, error: null })
  const records = ['secure.module-cache', 'activity-cache', 'zemi-device-fw'].map(key =>
    phone.shelf.getItem(key),
  )
  expect(records).toEqual([null, null, null])
  expect(phone.shelf.getItem('zemi-door-paired')).toBe(JSON.stringify([BUILDING]))

  await store.getState().fetchAll()
  expect(names(store.getState())).toEqual(['Garage'])
  // What a widget opened for Sara waits for her.
  expect(phone.nativeUnlock.kept.pending).toEqual([])
  expect(server.seen('POST /devices/4/ble_event/')).toEqual([])
  auth.getState().logout()
  await signInApp(server, SARA)
  await store.getState().fetchAll()
  await passed()
  expect(server.seen('POST /devices/4/ble_event/')).toMatchObject([
    { account: 1, body: { client_event_id: 'native-a' } },
  ])
})

test('a session that the server has ended takes its hubs along', async () => {
  const { store, auth } = await startApp()
  await store.getState().fetchAll()
  server.endSessions()
  await store.getState().fetchAll()
  expect(auth.getState().isAuthenticated).toBe(false)
  expect(store.getState()).toMatchObject({ modules: [], error: null, loading: false })
})

test('another account doesn’t take over which doors open by themselves, nor where the last one lives', async () => {
  const { settings, auth } = await startApp()
  const { setBleMode, setHome, setNotifPref, setThemeMode } = settings.getState()
  setBleMode('auto')
  setHome({ lat: 35.7, lng: 51.4 })
  setNotifPref('alarm', false)
  setThemeMode('dark')
  auth.getState().logout()
  await signInApp(server, SARA)
  expect(settings.getState()).toMatchObject({ bleMode: 'auto', notifPrefs: { alarm: false } })

  auth.getState().logout()
  await signInApp(server, NEDA)
  expect(settings.getState()).toMatchObject({
    bleMode: 'tap',
    home: null,
    notifPrefs: { alarm: true },
    themeMode: 'dark',
  })
})

test('a load that failed without a connection is made up for when it returns', async () => {
  const { store } = await startApp()
  phone.set({ online: false })
  await store.getState().fetchAll()
  expect(store.getState().error).not.toBeNull()
  phone.set({ online: true })
  await passed()
  expect(store.getState()).toMatchObject({ error: null, modules: { length: 5 } })
})

test('so is one that had begun before the connection returned', async () => {
  const { store } = await startApp()
  phone.set({ online: null })
  server.disturb('GET /devices/', 'hang')
  void store.getState().fetchAll()
  phone.set({ online: true })
  await passed(5000)
  expect(store.getState()).toMatchObject({ error: null, modules: { length: 5 } })
})

test('what the phone hears from a hub and of its own radio reaches the store', async () => {
  const { store } = await startApp()
  await store.getState().fetchAll()
  const { prewarm } = await import('@/ble/ble-index')
  const isWarm = prewarm(BUILDING)
  await passed(5000)
  expect(await isWarm).toBe(true)
  expect(store.getState()).toMatchObject({
    bleRssi: { 4: { rssi: expect.any(Number) } },
    deviceInfoRaw: { [BUILDING]: expect.any(String) },
    deviceDoor: { [BUILDING]: { open: false, live: true } },
    bleOn: true,
  })
  phone.set({ bluetooth: 'PoweredOff' })
  expect(store.getState().bleOn).toBe(false)
})

test('a house that is chosen brings its events, also while everything is being loaded', async () => {
  const { store, houses } = await startApp()
  await store.getState().fetchAll()
  expect(store.getState().activity.some(({ moduleId }) => moduleId === '')).toBe(false)
  const answer = server.hold('GET /devices/5/events/')
  const load = store.getState().fetchAll()
  await passed()
  houses.getState().select(1)
  await passed()
  answer()
  await load
  expect(store.getState().activity.filter(({ moduleId }) => moduleId === '')).toHaveLength(1)
})

test('another language reaches the names that the app gave to doors and people', async () => {
  const { store, lang } = await startApp()
  await store.getState().fetchAll()
  const door = () => store.getState().modules[0]!.endpoints[0]!.label
  expect(door()).toBe('Entrance')
  lang.getState().setLang('fa')
  expect(door()).toBe('در ورودی')
  await passed()
  expect(store.getState().users[0]!.name).toBe('شما')
})
