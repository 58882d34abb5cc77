import { beforeEach, expect, test, vi } from 'vitest'
import { ble, secureKeys } from '@/platform'
import { fromBase64, toBase64 } from './bytes'
import type { Hub, HubOptions } from './hub'
import { GATT } from './hub/gatt'
import { phone } from './phone/device'
import { keyIdOf, writeHoursTable } from './tables'
import { createWorld, type World } from './world'

const OPEN_500_MS = Uint8Array.of(0, 0x01, 0xf4, 0x80, 0, 0)
let world: World

beforeEach(async () => {
  vi.useFakeTimers()
  phone.reset()
  await secureKeys!.generateKey('key', false)
  world = createWorld()
  phone.join(world)
})

const publicKey = async () => fromBase64(await secureKeys!.getPublicKey('key'))

/** The 64 bytes that hubs take, from the phone's DER signature. */
async function sign(message: Uint8Array) {
  const der = fromBase64(await secureKeys!.sign('key', toBase64(message), ''))
  const number = (at: number) => der.subarray(at + 2, at + 2 + der[at + 1]!)
  const first = number(2)
  return [first, number(4 + first.length)].flatMap(n => {
    const digits = [...n].slice(-32)
    return [...Array<number>(32 - digits.length).fill(0), ...digits]
  })
}

async function connect(hub: Hub, mtu = 517) {
  const device = await ble.connect(hub.address, { timeoutMs: 2000, mtu })
  await device.discover()
  return device
}

async function signed(nonce: Uint8Array) {
  const signature = await sign(Uint8Array.from([...nonce, ...OPEN_500_MS]))
  return Uint8Array.from([...(await publicKey()), ...signature, ...OPEN_500_MS])
}

async function openDoor(hubOptions: HubOptions) {
  const hub = world.addHub(hubOptions)
  const device = await connect(hub)
  const payload = toBase64(await signed(fromBase64((await device.read(GATT.service, GATT.nonce))!)))
  const send = async () => {
    await device.write(GATT.service, GATT.unlock, payload, true)
    return fromBase64((await device.read(GATT.service, GATT.result))!)[0]
  }
  return { hub, device, send }
}

test('a signed command moves the main relay once; the same payload again moves nothing', async () => {
  const { hub, send } = await openDoor({ keys: [await publicKey()] })
  expect(await send()).toBe(1)
  vi.advanceTimersByTime(60_000)
  expect(await send()).toBe(4)
  expect(hub.pulses).toMatchObject([{ opcode: 0, ms: 500, over: 'ble' }])
})

test('a key that is not on the list gets verdict 2', async () => {
  const { hub, send } = await openDoor({ keys: [] })
  expect(await send()).toBe(2)
  expect(hub.pulses).toEqual([])
})

test.each([
  { fault: 'drop before', pulses: 0, code: 201 },
  { fault: 'drop after', pulses: 1, code: 201 },
  { fault: 'bluetooth off after', pulses: 1, code: 201 },
  { fault: 'fail before', pulses: 0, code: undefined },
  { fault: 'fail after', pulses: 1, code: undefined },
] as const)(
  'a payload write with "$fault" moves the relay $pulses times',
  async ({ fault, pulses, code }) => {
    const { hub, send } = await openDoor({ keys: [await publicKey()] })
    phone.fault('write 0003', fault)
    await expect(send()).rejects.toMatchObject(code ? { errorCode: code } : {})
    expect(hub.pulses).toHaveLength(pulses)
  },
)

test('access hours hold as long as the hub knows the time', async () => {
  vi.setSystemTime('2026-03-01T10:00:00Z') // a Sunday, 13:30 in Tehran
  const key = await publicKey()
  const hub = world.addHub({ keys: [key] })
  const ranges = [{ days: 2, start: 14 * 60, end: 15 * 60 }]
  const entries = [{ keyId: keyIdOf(key), opcode: 0, ranges }]
  const bytes = writeHoursTable({ version: 1, issuedAt: Date.now() / 1000, entries })
  const open = async () => hub.receive(await signed(hub.freshNonce()))

  hub.takeTable({ kind: 'hours', bytes })
  expect(await open()).toBe(12)
  vi.advanceTimersByTime(30 * 60_000)
  expect(await open()).toBe(1)
  hub.network.state = 0
  hub.restart()
  expect(await open()).toBe(13)
})

test('a late write moves the relay after the app has given up; a hung one answers never', async () => {
  const { hub, send } = await openDoor({ keys: [await publicKey()] })
  phone.fault('write 0003', 'late before', { ms: 15_000 })
  void send()
  await vi.advanceTimersByTimeAsync(14_999)
  expect(hub.pulses).toHaveLength(0)
  await vi.advanceTimersByTimeAsync(1)
  expect(hub.pulses).toHaveLength(1)
})

test('a connect waits for a hub out of reach until its time is up, and leaves nothing open behind', async () => {
  const hub = world.addHub({ firmware: 0 })
  hub.rssi = null
  const attempt = expect(connect(hub)).rejects.toMatchObject({ errorCode: 3 })
  await vi.advanceTimersByTimeAsync(2000)
  await attempt
  hub.rssi = -50
  await vi.advanceTimersByTimeAsync(0)
  // A legacy hub takes one connection: it would refuse this one if the late one were still there.
  const device = await connect(hub)
  const lost = vi.fn()
  device.onDisconnected(lost)
  hub.restart()
  expect(lost).toHaveBeenCalledOnce()
  await expect(device.read(GATT.service, GATT.info)).rejects.toMatchObject({ errorCode: 205 })

  hub.rssi = null
  const cut = expect(connect(hub)).rejects.toMatchObject({ errorCode: 102 })
  phone.set({ bluetooth: 'PoweredOff' })
  await cut
})

test('the sixth scan in 30 seconds hears nothing', async () => {
  world.addHub()
  const canHear = async () => {
    const heard = vi.fn()
    ble.startScan({ allowDuplicates: false }, heard)
    await vi.advanceTimersByTimeAsync(1000)
    ble.stopScan()
    return heard.mock.calls.length > 0
  }
  const hear: boolean[] = []
  for (let i = 0; i < 6; i++) hear.push(await canHear())
  expect(hear).toEqual([true, true, true, true, true, false])
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await canHear()).toBe(true)
})

test('an app that starts anew has lost the links of the one before', async () => {
  const hub = world.addHub({ firmware: 0 })
  const device = await connect(hub)
  const heard = vi.fn()
  device.onDisconnected(heard)
  vi.resetModules()
  const restarted = await import('@/platform')
  expect((await restarted.ble.connect(hub.address, { timeoutMs: 2000 })).id).toBe(hub.address)
  expect(heard).not.toHaveBeenCalled()
})
