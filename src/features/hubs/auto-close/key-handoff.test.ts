import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import type { AutoCloseDoor } from '@/model/doors/auto-close-rules'
import { hands } from '../../../../simulator/home'
import { phone } from '../../../../simulator/phone/device'
import { type Home, newHome, seconds } from '../../../../simulator/test-world'

const GARAGE = '50e5fa38'

let home: Home
beforeEach(() => {
  vi.resetModules()
  home = newHome()
  hands.addScene(home, 'gate that closes by itself')
})

/** The family's second gate, which an owner has just told to close by itself after a minute. */
async function turnOn() {
  const { useStore } = await import('@/store/device-store')
  const { giveKey } = await import('./key-handoff')
  const { needsKeyHandoff } = await import('@/model/doors/auto-close-rules')
  await signInApp(home.server, '989121110001')
  await useStore.getState().fetchAll()
  const find = (): AutoCloseDoor => {
    const module = useStore.getState().modules.find(({ id }) => id === '5')!
    return { module, endpoint: module.endpoints.find(({ endpointId }) => endpointId === 52)! }
  }
  expect(await useStore.getState().setAutoClose('5', 52, { enabled: true, secs: 60 })).toBe(true)
  expect(needsKeyHandoff(find().endpoint)).toBe(true)
  async function give() {
    const end = giveKey(find())
    await seconds(60)
    return end
  }
  return { give, needsKey: () => needsKeyHandoff(find().endpoint) }
}

test('a gate closes by itself once its hub has the key, and no other gate moves', async () => {
  home.server.records.devices[1]!.endpoints[1]!.buttons = [
    { action: 1, role: 'open' },
    { action: 2, role: 'close' },
  ]
  const { give, needsKey } = await turnOn()
  expect(await give()).toEqual({ state: 'done' })
  expect(needsKey()).toBe(false)
  const hub = home.world.hub(GARAGE)
  hub.setDoor({ open: true })
  await seconds(59)
  expect(hub.pulses).toHaveLength(0)
  await seconds(2)
  expect(hub.pulses).toMatchObject([{ opcode: 2 }])
  const others = [...home.world.hubs.values()].filter(({ id }) => id !== GARAGE)
  expect(others.flatMap(({ pulses }) => pulses)).toEqual([])
})

test.each([
  {
    what: 'the hub is out of reach',
    strike() {
      home.world.hub(GARAGE).rssi = null
    },
    end: { state: 'out_of_range' },
  },
  {
    what: 'Bluetooth is off',
    strike: () => phone.set({ bluetooth: 'PoweredOff' }),
    end: { state: 'failed', error: 'keypad.err.btOff' },
  },
  {
    what: 'the server is away',
    strike() {
      home.server.offline = true
    },
    end: { state: 'failed', error: 'keypad.err.network' },
  },
])('when $what, the person learns what to do', async ({ strike, end }) => {
  const { give, needsKey } = await turnOn()
  strike()
  expect(await give()).toEqual(end)
  expect(needsKey()).toBe(true)
})
