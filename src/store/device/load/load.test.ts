import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { hubKeyOf } from '@/model/records/module'
import { phone } from '../../../../simulator/phone/device'
import { household } from '../../../../simulator/server'
import { newHome, type Server } from '../../../../simulator/test-world'

const SARA = '989121110001'
const LIST = 'GET /devices/'

let server: Server

beforeEach(() => {
  server = newHome(household).server
})

async function startStore() {
  vi.resetModules()
  const { useStore } = await import('../../device-store')
  await signInApp(server, SARA)
  return useStore
}

const passed = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const names = (state: { modules: { name: string }[] }) => state.modules.map(({ name }) => name)
const rename = (name: string) => {
  server.records.devices.find(({ id }) => id === 1)!.name = name
}

test('a load brings the hubs, their people and what happened', async () => {
  const store = await startStore()
  const load = store.getState().fetchAll()
  expect(store.getState()).toMatchObject({ loading: true, accessRefreshing: true })
  await load
  const state = store.getState()
  expect(names(state)).toEqual(['Storeroom', 'Back door', 'Shop', 'Building', 'Garage'])
  expect(state.users.map(({ name }) => name)).toEqual(['You', 'Neda Karimi', 'Reza Amini'])
  expect(state.deviceFw).toMatchObject({ '20b7e012': 12, '50e5fa38': 38 })
  expect(state.serverDoor[hubKeyOf('40D3E521')]).toMatchObject({ open: false, source: 'lock' })
  expect(state).toMatchObject({ loading: false, accessRefreshing: false, activitySettled: true, error: null })
})

test('who has access is unknown until the server has told, also when it has no hubs to tell of', async () => {
  const store = await startStore()
  server.records.devices = []
  const told = async () => {
    const load = store.getState().fetchAll()
    const { hubsTold } = store.getState()
    await passed(5000)
    await load
    return [hubsTold, store.getState().hubsTold]
  }
  server.offline = true
  expect(await told()).toEqual([false, false])
  server.offline = false
  expect(await told()).toEqual([false, true])
  expect(await told()).toEqual([true, true])
})

test('callers at the same time share one load', async () => {
  const store = await startStore()
  await Promise.all([store.getState().fetchAll(), store.getState().fetchAll()])
  expect(server.seen(LIST)).toHaveLength(1)
})

test('a load in whose middle the phone fell asleep is not what the next morning sees', async () => {
  const store = await startStore()
  server.hold('GET /devices/4/events/')
  void store.getState().fetchAll()
  await passed(1000)
  rename('Cellar')
  vi.setSystemTime(Date.now() + 8 * 3_600_000)
  await store.getState().fetchAll()
  expect(names(store.getState())[0]).toBe('Cellar')
})

test('a hub that was renamed during a load never shows its old name again', async () => {
  const store = await startStore()
  await store.getState().fetchAll()
  const answer = server.hold(LIST)
  let joined = false
  store
    .getState()
    .refresh()
    .then(() => {
      joined = true
    })
  await passed()

  rename('Cellar')
  const shown = new Set<string>()
  await store.getState().reloadAfterChange()
  store.subscribe(state => shown.add(state.modules[0]!.name))
  await passed()
  expect(joined).toBe(true)
  answer()
  await passed(5000)
  expect(names(store.getState())[0]).toBe('Cellar')
  expect(shown).not.toContain('Storeroom')
  expect(store.getState().loading).toBe(false)
})

test('whoever saves a change waits for the hubs, not for what happened at them', async () => {
  const store = await startStore()
  await store.getState().fetchAll()
  server.hold('GET /devices/4/events/')
  rename('Cellar')
  await store.getState().reloadAfterChange()
  expect(names(store.getState())[0]).toBe('Cellar')
  expect(store.getState().loading).toBe(true)
})

test('several changes are followed by one load, which doesn’t join an older one', async () => {
  const store = await startStore()
  const answer = server.hold(LIST)
  const old = store.getState().fetchAll()
  await passed()
  rename('Cellar')
  await store.getState().reloadAfterChange({ refetch: false })
  expect(store.getState()).toMatchObject({ loading: false, accessRefreshing: false, modules: [] })
  await store.getState().fetchAll()
  answer()
  await old
  expect(names(store.getState())[0]).toBe('Cellar')
})

test('a slow line shows an error after four seconds, and the hubs when they come after all', async () => {
  const store = await startStore()
  server.disturb(LIST, { lateMs: 6000 })
  const load = store.getState().fetchAll()
  await passed(3999)
  expect(store.getState().error).toBeNull()
  await passed(1)
  await load
  expect(store.getState()).toMatchObject({
    loading: false,
    accessRefreshing: false,
    activitySettled: true,
    error: 'Failed to load devices. Check your connection.',
  })
  await passed(2000)
  expect(store.getState()).toMatchObject({ modules: { length: 5 }, error: null })
})

test('whoever tries again on a slow line gets the hubs as soon as they come, but never those of before a change', async () => {
  const store = await startStore()
  server.disturb(LIST, { lateMs: 9000 })
  const tries = [0, 4500, 4500].map(async (_, i) => {
    await passed(i === 0 ? 0 : 4500 * i)
    await store.getState().fetchAll()
  })
  await passed(9100)
  expect(names(store.getState())).toHaveLength(5)
  expect(server.seen(LIST)).toHaveLength(1)
  await passed(5000)
  await Promise.all(tries)

  const old = server.hold(LIST)
  void store.getState().fetchAll()
  await passed(5000)
  rename('Cellar')
  await store.getState().reloadAfterChange()
  old()
  await passed(1000)
  expect(names(store.getState())[0]).toBe('Cellar')
})

test.each([
  ['poll', 'GET /devices/doors/'],
  ['load', LIST],
])('a %s whose answer waited while the phone slept says nothing about doors', async (kind, request) => {
  const store = await startStore()
  await store.getState().fetchAll()
  const { serverDoor } = store.getState()
  const answer = server.hold(request)
  void (kind === 'poll' ? store.getState().pollDoors() : store.getState().fetchAll())
  await passed(100)
  vi.setSystemTime(Date.now() + 3 * 3_600_000)
  answer()
  await passed(100)
  expect(store.getState().serverDoor).toBe(serverDoor)
})

test('a hub or grant that the app can’t read takes no other along', async () => {
  const store = await startStore()
  const { data } = await (await import('@/core/session/http-client')).client.get('/devices/')
  const [first, ...others] = data.results
  first.owners.push({ user: null, role: 'user' })
  const results = [first, { ...others[0], device_id: null }, ...others.slice(1)]
  server.disturb(LIST, { status: 200, body: { results } })
  await store.getState().fetchAll()
  expect(names(store.getState())).toEqual(['Storeroom', 'Shop', 'Building', 'Garage'])
  expect(store.getState().error).toBeNull()
})

test.each([
  ['without an answer', 'lose', 0],
  ['with hubs that the app can’t read', { status: 200, body: { results: [{ id: 1 }] } }, 1],
] as const)('a load %s leaves everything as it was', async (_, fault, reports) => {
  const store = await startStore()
  await store.getState().fetchAll()
  const { modules, activity } = store.getState()
  server.disturb(LIST, fault)
  await store.getState().fetchAll()
  expect(store.getState()).toMatchObject({ error: expect.any(String), loading: false })
  expect(store.getState().modules).toBe(modules)
  expect(store.getState().activity).toBe(activity)
  expect(phone.crashReports.captured).toHaveLength(reports)
})

test('heartbeats and key lists are taken over where they are newer, and nowhere else', async () => {
  const store = await startStore()
  await store.getState().fetchAll()
  const { modules } = store.getState()
  await store.getState().refreshHeartbeats()
  expect(store.getState().modules).toBe(modules)

  await passed(60_000)
  rename('Cellar')
  server.records.devices.find(({ id }) => id === modules[1]!.deviceId)!.grants.pop()
  await store.getState().refreshHeartbeats()
  const [storeroom, other, , building] = store.getState().modules
  expect(storeroom).toBe(modules[0])
  expect(other!.allowlistVersion).toBeGreaterThan(modules[1]!.allowlistVersion!)
  expect(Date.parse(building!.lastHeartbeat!)).toBeGreaterThan(Date.parse(modules[3]!.lastHeartbeat!))
})

test('the newest firmware is asked for once an hour, also when that fails', async () => {
  const store = await startStore()
  const asked = () => server.seen('GET /devices/firmware/latest/').length
  server.disturb('GET /devices/firmware/latest/', 'lose')
  await store.getState().fetchAll()
  await passed(3_599_000)
  await store.getState().fetchAll()
  expect(asked()).toBe(1)
  await passed(1000)
  await store.getState().fetchAll()
  await passed()
  expect(asked()).toBe(2)
  expect(store.getState().firmwareLatest?.version).toBeGreaterThan(0)
})
