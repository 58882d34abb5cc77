import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import type { ParkingTarget } from '@/model/doors/parking-setup'
import { phone } from '../../../../simulator/phone/device'
import { LINK_TIMES } from '../../../../simulator/radio'
import { newHome, type Server, seconds, type World } from '../../../../simulator/test-world'

const PUT = 'PUT /devices/5/endpoints/52/parking-setup/'

let server: Server
let world: World

beforeEach(() => {
  ;({ server, world } = newHome())
  world.radio.times = LINK_TIMES.realistic
  // The owner stands at the gate: nobody else reaches the hub.
  hub().network.state = 0
})

const hub = () => world.hub('50e5fa38')
const gate = () => hub().doors.find(({ receiver }) => receiver)!

const TARGET: ParkingTarget = {
  accountId: 1,
  moduleId: '5',
  canonicalId: '50e5fa38',
  endpointId: 52,
  action: 1,
  mappingRevision: 0,
}

async function startApp() {
  vi.resetModules()
  const { useStore } = await import('@/store/device-store')
  const { useAuthStore } = await import('@/core/session/auth-store')
  const { ParkingPairing } = await import('./pairing')
  const { ensureKeyRegistered } = await import('@/ble/ble-index')
  return { state: useStore.getState, useAuthStore, ParkingPairing, ensureKeyRegistered }
}

async function signedInApp() {
  const app = await startApp()
  await signInApp(server, '989121110001')
  await app.ensureKeyRegistered()
  await app.state().fetchAll()
  return app
}

async function openPage() {
  const app = await signedInApp()
  const pairing = new app.ParkingPairing(TARGET)
  const hide = pairing.show()
  await seconds(5)
  const shown = () => pairing.state.getState()
  return { ...app, pairing, hide, shown }
}

test('a receiver learns the button, the gate opens, and the server hears of it after a restart at the latest', async () => {
  gate().receiver!.known.clear()
  const { pairing, shown } = await openPage()
  expect(shown()).toMatchObject({ phase: 'connect', profile: { id: 'zemi-illustrated-receiver-v1' } })

  // Up on a ladder it takes a while until somebody taps.
  await seconds(40)
  gate().receiver!.learn()
  const askNonce = vi.spyOn(hub(), 'freshNonce')
  const tappedAt = Date.now()
  pairing.act('connect')
  await seconds(0.2)
  expect(askNonce).not.toHaveBeenCalled()
  expect(hub().pulses.map(({ opcode, ms, at }) => [opcode, ms, at - hub().pulses[0]!.at])).toEqual([
    [1, 500, 0],
    [1, 500, 1500],
  ])
  expect(hub().pulses[0]!.at - tappedAt).toBeLessThan(100)
  await seconds(5)
  expect(gate().isOpen).toBe(false)

  expect(shown().phase).toBe('learn-exit')
  pairing.act('learnDone')
  pairing.act('test')
  await seconds(3)
  expect([shown().phase, gate().isOpen]).toEqual(['confirm', true])

  server.offline = true
  pairing.act('yes')
  await seconds(10)
  expect(shown()).toMatchObject({ phase: 'ready', pendingSave: true })

  const again = await startApp()
  server.offline = false
  await again.state().fetchAll()
  await seconds(1)
  const { endpoints } = server.records.devices.find(({ id }) => id === 5)!
  expect(endpoints[1]!.parking_setup).toMatchObject({ action: 1, method: 'user_test' })
  expect(again.state().modules[1]?.endpoints[1]?.parkingSetup).toBeDefined()
})

test('whoever comes back to the app is asked to press Learn only once the hubs have been loaded', async () => {
  gate().receiver!.known.clear()
  const { pairing, hide, shown, state } = await openPage()
  phone.set({ appState: 'background' })
  await seconds(60)
  phone.set({ appState: 'active' })
  // The lock screen takes the page away for a moment.
  hide()
  server.disturb('GET /devices/', { lateMs: 3000 })
  void state().fetchAll()
  pairing.show()
  await seconds(2.5)
  expect(shown().phase).toBe('preparing')
  await seconds(2)
  expect(shown().phase).toBe('connect')
  gate().receiver!.learn()
  pairing.act('connect')
  await seconds(5)
  expect([shown().phase, gate().receiver!.known.size]).toEqual(['learn-exit', 1])
})

test('whoever was away in the middle is told to watch the gate, also when the app lock has covered the page', async () => {
  const { pairing, hide, shown } = await openPage()
  pairing.act('connect')
  await seconds(5)
  phone.set({ appState: 'background' })
  await seconds(600)
  phone.set({ appState: 'active' })
  hide()
  await seconds(3)
  pairing.show()
  await seconds(5)
  expect(shown().phase).toBe('interrupted')
  pairing.act('guide')
  await seconds(5)
  expect(shown().phase).toBe('connect')
})

test('a signal that comes too late for the receiver is never sent: the gate would move', async () => {
  const { pairing, shown } = await openPage()
  hub().rssi = null
  pairing.act('connect')
  await seconds(15)
  hub().rssi = -60
  await seconds(60)
  expect([hub().pulses, shown().phase]).toEqual([[], 'error'])
})

test.each([
  { refused: 'for no reason that the phone could see', end: { phase: 'confirm', saveFailed: true } },
  { refused: 'as the gate has another button', action: 3, end: { phase: 'error', error: 'rejected' } },
])('a result that the server refuses $refused is not told as complete', async ({ action, end }) => {
  const { pairing, shown } = await openPage()
  pairing.act('connect')
  await seconds(5)
  pairing.act('learnDone')
  pairing.act('test')
  await seconds(5)
  server.disturb(PUT, { status: 409 })
  if (action) {
    const { endpoints } = server.records.devices.find(({ id }) => id === 5)!
    Object.assign(endpoints[1]!, { action, actuation_revision: 1 })
  }
  pairing.act('yes')
  await seconds(5)
  expect(shown()).toMatchObject(end)
})

test('the link of another hub makes way, and the phone stays awake until the result is kept', async () => {
  const { pairing, hide, shown } = await openPage()
  hide()
  expect(phone.awake.size).toBe(0)
  const { prewarm } = await import('@/ble/ble-link')
  void prewarm('40d3e521')
  await seconds(3)
  pairing.show()
  await seconds(4)
  expect([shown().phase, phone.awake.size]).toEqual(['connect', 1])
  pairing.act('connect')
  await seconds(5)
  pairing.act('learnDone')
  pairing.act('test')
  await seconds(5)
  expect(phone.awake.size).toBe(1)
  pairing.act('yes')
  await seconds(5)
  expect([shown().phase, shown().pendingSave, phone.awake.size]).toEqual(['ready', false, 0])
})

test('a phone that must end its links early has one all the same', async () => {
  await (await import('@/platform')).storage.setItem('ble_conservative', '1')
  const { shown } = await openPage()
  const { hasWarmLink } = await import('@/ble/ble-link')
  expect(shown().phase).toBe('connect')
  let without = 0
  for (let i = 0; i < 60; i++) {
    await seconds(1)
    if (!hasWarmLink('50e5fa38')) without++
  }
  // Connecting takes most of a second, and is due every 18.
  expect(without).toBeLessThan(5)
})

test('the phone’s own question for Bluetooth doesn’t end the preparation', async () => {
  phone.set({ granted: [] })
  const app = await signedInApp()
  phone.fault('permissions', 'late before', { ms: 4000 })
  const pairing = new app.ParkingPairing(TARGET)
  pairing.show()
  await seconds(1)
  // The question lies over the app, and its answer comes a moment after the app is back.
  phone.set({ appState: 'background' })
  await seconds(2.5)
  phone.set({ appState: 'active' })
  await seconds(5)
  expect(pairing.state.getState().phase).toBe('connect')
})

test('whoever answers and turns the screen off finds the result kept', async () => {
  const { pairing, shown } = await openPage()
  pairing.act('connect')
  await seconds(5)
  pairing.act('learnDone')
  pairing.act('test')
  await seconds(5)
  server.offline = true
  phone.fault('storage', 'late before', { ms: 1000 })
  pairing.act('yes')
  phone.set({ appState: 'background' })
  await seconds(0.5)
  phone.set({ appState: 'active' })
  await seconds(3)
  expect(shown()).toMatchObject({ phase: 'ready', pendingSave: true, saveFailed: false })
})

test('with several models the person chooses one, and its pattern goes out', async () => {
  const { newReceiver } = await import('../../../../simulator/server/parking')
  server.records.receivers.push(
    newReceiver({ slug: 'a', model_name: 'A' }),
    newReceiver({ slug: 'b', model_name: 'B', pulse_ms: 700, repeat: 1 }),
    newReceiver({ slug: 'broken', model_name: 'C', pulse_ms: 20 }),
  )
  const { pairing, shown } = await openPage()
  expect([shown().phase, shown().profiles.map(({ id }) => id)]).toEqual(['select-model', ['a', 'b']])
  pairing.selectProfile('b')
  await seconds(5)
  pairing.act('connect')
  await seconds(3)
  expect(hub().pulses).toMatchObject([{ opcode: 1, ms: 700 }])
})

test('somebody else who signs in finds the page closed to them, and nothing of it goes on', async () => {
  const { pairing, shown, useAuthStore } = await openPage()
  hub().rssi = null
  pairing.act('connect')
  await seconds(1)
  useAuthStore.getState().logout()
  hub().rssi = -60
  await seconds(30)
  expect(shown()).toMatchObject({ phase: 'error', error: 'rejected' })
  expect(hub().pulses).toEqual([])
})

test('whoever loses the gate before the tap keeps no link to its hub', async () => {
  const { shown, useAuthStore } = await openPage()
  const { hasWarmLink } = await import('@/ble/ble-link')
  expect([shown().phase, hasWarmLink('50e5fa38')]).toEqual(['connect', true])
  useAuthStore.getState().logout()
  await seconds(3)
  expect([shown().error, hasWarmLink('50e5fa38')]).toEqual(['rejected', false])
})

test('a gate that changed while the app was away leaves no button that does nothing', async () => {
  const { pairing, shown, state } = await openPage()
  pairing.act('connect')
  await seconds(5)
  expect(shown().phase).toBe('learn-exit')
  phone.set({ appState: 'background' })
  const { endpoints } = server.records.devices.find(({ id }) => id === 5)!
  Object.assign(endpoints[1]!, { action: 3, actuation_revision: 1 })
  await state().fetchAll()
  phone.set({ appState: 'active' })
  expect(shown()).toMatchObject({ phase: 'error', error: 'rejected' })
})
