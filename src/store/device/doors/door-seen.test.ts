import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { DAY_MS } from '@/lib/time'
import type { ServerDoor } from '@/model/door-state/door-observation'
import { hubKeyOf } from '@/model/records/module'
import { testDoor, testHub } from '@/model/records/test-hub'
import { newHome, type Server, seconds } from '../../../../simulator/test-world'

const HUB = hubKeyOf('40D3E521')
const REPORTS = 'POST /devices/4/door-report/'

let server: Server

beforeEach(() => {
  server = newHome().server
})

async function startStore() {
  vi.resetModules()
  const { useStore } = await import('../../device-store')
  await signInApp(server, '989121110001')
  const endpoints = [testDoor(41, 'entrance', 0)]
  useStore.setState({ modules: [testHub({ id: 4, device_id: HUB, endpoints })] })
  return useStore
}

const reports = () => server.seen(REPORTS).map(({ body }) => body)

test('a door that moves is told to the server at once, one that stands only now and then', async () => {
  const store = await startStore()
  const { _onDoorSeen } = store.getState()
  _onDoorSeen(HUB, { open: false, paired: true }, true)
  await seconds(3)
  _onDoorSeen(HUB, { open: true, paired: true }, true)
  await seconds(1)
  expect(reports()).toMatchObject([
    { open: false, live_change: false },
    { open: true, live_change: true },
  ])
  const moved = Date.now() - 1000
  expect(store.getState().deviceDoor[HUB]).toMatchObject({ open: true, live: true, changedAt: moved })
  expect(store.getState().sensorSeen[HUB]).toMatchObject({ heardAt: moved })

  const before = store.getState()
  _onDoorSeen(HUB, { open: true, paired: true, cmd: 9 }, false)
  expect(store.getState().deviceDoor[HUB]?.live).toBe(false)
  expect(before.deviceDoor).not.toBe(store.getState().deviceDoor)
})

test('an accepted report keeps the alarm of its door', async () => {
  const store = await startStore()
  const row: ServerDoor = { open: false, changedAt: 5, source: 'lock', armed: true, linkLost: false }
  store.setState({ serverDoor: { [HUB]: row } })
  server.disturb(REPORTS, { status: 201 })
  store.getState()._onDoorSeen(HUB, { open: true, paired: true }, true)
  await seconds(1)
  expect(store.getState().serverDoor[HUB]).toMatchObject({
    open: true,
    source: 'phone',
    armed: true,
    changedAt: undefined,
  })
})

test('a hub with a network of its own reports its door itself', async () => {
  const store = await startStore()
  store.setState({ deviceNet: { [HUB]: 3 } })
  store.getState()._onDoorSeen(HUB, { open: true, paired: true }, true)
  await seconds(1)
  expect(reports()).toEqual([])
})

test('a hub whose door sensor is dead can’t tell how the door stands, until another phone hears a sound one', async () => {
  const store = await startStore()
  const { _onDoorSeen } = store.getState()
  const readAt = Date.now()
  store.setState({ sensorSeen: { [HUB]: { heardAt: readAt - 3 * DAY_MS, readAt } } })
  _onDoorSeen(HUB, { open: false, paired: true }, true)
  await seconds(3600)
  store.setState(({ modules }) => ({ modules: [...modules] }))
  expect(reports()).toEqual([])
  expect(store.getState().deviceDoor[HUB]).toMatchObject({ live: false, silent: true })

  // With a new battery another phone has told of it.
  const row: ServerDoor = { open: true, source: 'phone', seenAt: Date.now(), armed: false, linkLost: false }
  store.setState({ serverDoor: { [HUB]: row } })
  const { doorNow } = await import('../../door-now')
  expect(doorNow(store.getState().modules[0]!, Date.now())).toMatchObject({ open: true, silent: undefined })
})

test('a door that was refused once is not reported again in this session', async () => {
  const store = await startStore()
  server.disturb(REPORTS, { status: 403 })
  for (const open of [true, false, true]) {
    store.getState()._onDoorSeen(HUB, { open, paired: true }, true)
    await seconds(20)
  }
  expect(reports()).toHaveLength(1)
})

test('a door shows as being checked for ten seconds, or until it is heard', async () => {
  const store = await startStore()
  const door = () => store.getState().deviceDoor[HUB]
  store.getState()._onDoorSeen(HUB, { paired: true }, true)
  expect(door()).toMatchObject({ pending: true })
  await seconds(10)
  expect(door()).toMatchObject({ pending: false, live: false })

  store.getState().expectDoorRefresh()
  expect(door()?.pending).toBe(true)
  store.getState()._onDoorSeen(HUB, { open: false }, true)
  expect(door()).toMatchObject({ pending: undefined, open: false })

  // The last reading stays live for 65 s, whatever is heard without a state meanwhile.
  await seconds(60)
  store.getState()._onDoorSeen(HUB, { battMv: 2900 }, true)
  await seconds(4.9)
  expect(door()?.live).toBe(true)
  await seconds(0.2)
  expect(door()?.live).toBe(false)
})

test('the same reading again makes no new object', async () => {
  const store = await startStore()
  const { _onDoorSeen } = store.getState()
  const reading = { open: null, paired: true, cmd: 1 }
  _onDoorSeen(HUB, reading, true)
  const { deviceDoor } = store.getState()
  _onDoorSeen(HUB, { ...reading, cmd: 2 }, true)
  expect(store.getState().deviceDoor).toBe(deviceDoor)
})
