import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import type { ParkingTarget } from '@/model/doors/parking-setup'
import type { ParkingSetupRecord } from '@/model/records/endpoint'
import { newHome, type Server, seconds } from '../../../../simulator/test-world'

const SARA = '989121110001'
const REZA = '989121110002'
const PUT = 'PUT /devices/5/endpoints/52/parking-setup/'

let server: Server

beforeEach(() => {
  server = newHome().server
})

async function startApp() {
  vi.resetModules()
  const { useStore } = await import('@/store/device-store')
  const { useAuthStore } = await import('@/core/session/auth-store')
  return { useStore, useAuthStore, state: useStore.getState }
}

async function signedIn(phoneNumber = SARA) {
  const app = await startApp()
  await signInApp(server, phoneNumber)
  await app.state().fetchAll()
  return app
}

const gate = () => server.records.devices.find(({ id }) => id === 5)!.endpoints[1]!

const target = (change: Partial<ParkingTarget> = {}): ParkingTarget => ({
  accountId: 1,
  moduleId: '5',
  canonicalId: '50e5fa38',
  endpointId: 52,
  action: 1,
  mappingRevision: 0,
  ...change,
})

const record = (change: Partial<ParkingSetupRecord> = {}): ParkingSetupRecord => ({
  profileId: 'any',
  profileRevision: 1,
  action: 1,
  mappingRevision: 0,
  confirmedAt: new Date().toISOString(),
  method: 'user_test',
  ...change,
})

const setupIn = ({ state }: Awaited<ReturnType<typeof startApp>>) =>
  state().modules.find(({ id }) => id === '5')?.endpoints[1]?.parkingSetup

test('a pairing that nobody could tell the server stays through a restart, until the server has it', async () => {
  const first = await signedIn()
  server.offline = true
  await first.state().queueParkingSetup(target(), record())
  await first.state().flushParkingSetups()
  expect(gate().parking_setup).toBeNull()

  const app = await startApp()
  await app.state().hydrateCache()
  const load = app.state().fetchAll()
  await seconds(5)
  await load
  expect(await app.state().pendingParkingSetup(target())).toMatchObject({ profileId: 'any' })

  server.offline = false
  await app.state().fetchAll()
  await seconds(1)
  expect(gate().parking_setup).toMatchObject({ profileId: 'any' })
  expect(setupIn(app)).toMatchObject({ profileId: 'any' })
  expect(await app.state().pendingParkingSetup(target())).toBeUndefined()
})

test.each([
  { answer: 'a refusal', fault: { status: 409 }, stays: false },
  { answer: 'a lost right', fault: { status: 403 }, stays: false },
  { answer: 'a page that blocks the line', fault: 'block page', stays: true },
  { answer: 'a failure of the server', fault: { status: 500 }, stays: true },
  { answer: 'no answer', fault: 'lose', stays: true },
] as const)('$answer: the pairing stays = $stays', async ({ fault, stays }) => {
  const { state } = await signedIn()
  server.disturb(PUT, fault)
  const loads = server.seen('GET /devices/').length
  await state().queueParkingSetup(target(), record())
  await state().flushParkingSetups()
  const isKept = (await state().pendingParkingSetup(target())) !== undefined
  // Whoever was refused learns why.
  const hasLoaded = server.seen('GET /devices/').length > loads
  expect([isKept, hasLoaded]).toEqual([stays, !stays])
})

test('what the phone remembers of a door ends no pairing, what the server tells does', async () => {
  const first = await signedIn()
  const { moduleCache } = await import('@/core/session/sign-in-storage')
  const remembered = first.state().modules
  gate().actuation_revision = 1
  await first.state().fetchAll()
  await first.state().queueParkingSetup(target({ mappingRevision: 1 }), record({ mappingRevision: 1 }))
  await moduleCache.save({ accountId: 1, modules: remembered })

  const app = await startApp()
  await app.state().hydrateCache()
  await app.state().flushParkingSetups()
  expect(await app.state().pendingParkingSetup(target({ mappingRevision: 1 }))).toBeDefined()

  gate().actuation_revision = 2
  await app.state().fetchAll()
  await seconds(1)
  expect(await app.state().pendingParkingSetup(target({ mappingRevision: 1 }))).toBeUndefined()
  expect(server.seen(PUT)).toEqual([])
})

test('a newer result takes the place of the older one, also while that one is on its way', async () => {
  const { state } = await signedIn()
  const answer = server.hold(PUT)
  await state().queueParkingSetup(target(), record())
  const flush = state().flushParkingSetups()
  await seconds(1)
  await state().queueParkingSetup(target(), record({ profileId: 'newer' }))
  answer()
  await flush
  await seconds(1)
  expect(gate().parking_setup).toMatchObject({ profileId: 'newer' })
  expect(await state().pendingParkingSetup(target())).toBeUndefined()
})

test('a result waits for its own account, and nobody else may leave one', async () => {
  const app = await signedIn()
  server.disturb(PUT, 'lose')
  await app.state().queueParkingSetup(target(), record())
  await app.state().flushParkingSetups()
  app.state().reset()
  app.useAuthStore.getState().logout()

  await signInApp(server, REZA)
  await app.state().fetchAll()
  await seconds(1)
  const others = target({ accountId: 2 })
  await expect(app.state().queueParkingSetup(others, record())).rejects.toThrow('Setup target changed')
  expect(server.seen(PUT)).toHaveLength(1)
  expect(await app.state().pendingParkingSetup(target())).toBeDefined()
})

test('a journal that can’t be read counts as empty', async () => {
  const { state } = await signedIn()
  const { storage } = await import('@/platform')
  await storage.setItem('zemi-parking-setup:1', '{"not": "a list"}')
  await state().queueParkingSetup(target(), record())
  expect(await state().pendingParkingSetup(target())).toBeDefined()
})
