import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { hubKeyOf } from '@/model/records/module'
import { household } from '../../../../simulator/server'
import { newDevice, ownerGrant } from '../../../../simulator/server/devices'
import { type Home, newHome, type Server } from '../../../../simulator/test-world'

const DOORS = 'GET /devices/doors/'
const BUILDING = hubKeyOf('40D3E521')

let home: Home
let server: Server

beforeEach(() => {
  home = newHome(household)
  server = home.server
})

async function startStore() {
  vi.resetModules()
  const { useStore } = await import('../../device-store')
  await signInApp(server, '989121110001')
  await useStore.getState().fetchAll()
  return useStore
}

const passed = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const buildingDoor = () => home.world.hub(BUILDING)

test('a door that opens shows as open after the next poll', async () => {
  const store = await startStore()
  expect(store.getState().serverDoor[BUILDING]?.open).toBe(false)
  buildingDoor().setDoor({ open: true })
  await store.getState().pollDoors()
  expect(store.getState().serverDoor[BUILDING]?.open).toBe(true)
})

test('polls without news write nothing, with a hundred hubs', async () => {
  for (let id = 6; id <= 100; id++) {
    const device_id = id.toString(16).padStart(8, '0')
    const endpoints = server.records.devices.find(device => device.id === 4)!.endpoints
    server.records.devices.push(
      newDevice({
        id,
        device_id,
        name: `Hub ${id}`,
        house: 1,
        endpoints,
        sensor_endpoint: 41,
        grants: [ownerGrant(1)],
      }),
    )
    home.world.addHub({ id: device_id }).setDoor({ paired: true, open: id % 2 === 0 })
  }
  const store = await startStore()
  await store.getState().pollDoors()
  expect(Object.keys(store.getState().serverDoor)).toHaveLength(97)
  const before = store.getState()
  for (let second = 0; second < 20; second++) {
    await passed(1000)
    await store.getState().pollDoors()
  }
  expect(server.seen(DOORS)).toHaveLength(21)
  expect(store.getState()).toBe(before)
})

test('on a slow line polls follow each other, and their answers count', async () => {
  const store = await startStore()
  server.disturb(DOORS, { lateMs: 1500 }, 3)
  buildingDoor().setDoor({ open: true })
  for (let second = 0; second < 4; second++) {
    void store.getState().pollDoors()
    await passed(1000)
  }
  expect(server.seen(DOORS)).toHaveLength(2)
  expect(store.getState().serverDoor[BUILDING]?.open).toBe(true)
})

test.each([
  ['too many requests', { status: 429 }, 2],
  ['another failure', { status: 500 }, 6],
  ['a maintenance page', 'maintenance page', 6],
] as const)('after %s the doors stay, and polls go on in their time', async (_, fault, polls) => {
  const store = await startStore()
  const { serverDoor } = store.getState()
  server.disturb(DOORS, fault)
  await store.getState().pollDoors()
  expect(store.getState().serverDoor).toBe(serverDoor)
  for (let second = 0; second < 5; second++) {
    await passed(1000)
    await store.getState().pollDoors()
  }
  expect(server.seen(DOORS)).toHaveLength(polls)
})

test('a load does not replace the doors that a later poll has brought', async () => {
  const store = await startStore()
  const answer = server.hold('GET /devices/')
  const load = store.getState().fetchAll()
  await passed()
  buildingDoor().setDoor({ open: true })
  await store.getState().pollDoors()
  answer()
  await load
  expect(store.getState().serverDoor[BUILDING]?.open).toBe(true)
})

test('an alarm that was just switched on stays on, whatever an older poll still brings', async () => {
  const store = await startStore()
  const answer = server.hold(DOORS)
  const poll = store.getState().pollDoors()
  await passed()
  await store.getState().setDoorArmed('4', true)
  answer()
  await poll
  expect(store.getState().serverDoor[BUILDING]?.armed).toBe(true)
})
