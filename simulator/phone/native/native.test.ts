import { beforeEach, expect, test, vi } from 'vitest'
import { nativeModule, secureKeys } from '@/platform'
import { fromBase64, toBase64 } from '../../bytes'
import type { Hub } from '../../hub'
import { LINK_TIMES } from '../../radio'
import { newWorld, type World } from '../../test-world'
import { phone } from '../device'

const GATE = toBase64(Uint8Array.of(2, 0x01, 0xf4, 0x80, 0, 0))
const LABELS = {
  opening: 'Opening…',
  opened: 'Command sent',
  failed: 'Command failed',
  uncertain: 'Check the door',
  unknown: 'State unknown',
}

let world: World
let hub: Hub
const module = () => nativeModule('NativeUnlock') as Record<string, (...args: unknown[]) => unknown>

beforeEach(async () => {
  world = newWorld()
  await secureKeys!.generateKey('account-1', false)
  hub = world.addHub({ keys: [fromBase64(await secureKeys!.getPublicKey('account-1'))] })
})

/** What the app hands over for a hub whose address it remembers, or doesn't. */
function handOver(deviceId: string | null) {
  const at = { lockId: hub.id, deviceId }
  module().setCredentialKey!('account-1')
  module().setUnlockLease!(Date.now() + 60_000)
  module().setWidgetState!(
    JSON.stringify({
      labels: LABELS,
      doors: [
        {
          ...at,
          key: '1:7',
          kind: 'entrance',
          name: 'Front door',
          cmd: null,
          stateLabel: 'Door closed',
          stateExpiresAt: Date.now() + 20_000,
        },
        { ...at, key: '1:8', kind: 'parking', name: 'Gate', cmd: GATE, stateLabel: '' },
      ],
    }),
  )
  module().setNfcTags!(
    JSON.stringify({
      labels: LABELS,
      tags: [{ ...at, uid: '04A1', cmd: GATE, parking: true, door: 'Gate' }],
    }),
  )
}

const touch = async (attempt: Promise<void>) => {
  await vi.advanceTimersByTimeAsync(15_000)
  await attempt
}
const opened = () => hub.pulses.map(({ opcode }) => opcode)

test('widgets and tags open from the handed state alone, and nothing after the sign-out', async () => {
  handOver(hub.address)
  phone.endApp()
  await touch(phone.nativeUnlock.press('1:7'))
  handOver(null)
  await touch(phone.nativeUnlock.touchTag('04a1'))
  expect(opened()).toEqual([0, 2])
  expect(phone.nativeUnlock.kept.pending).toMatchObject([
    { canonicalId: hub.id, parking: false },
    { canonicalId: hub.id, parking: true },
  ])

  module().clearAccountState!()
  await touch(phone.nativeUnlock.press('1:7'))
  await touch(phone.nativeUnlock.touchTag('04a1'))
  expect(opened()).toEqual([0, 2])
  expect(phone.nativeUnlock.buttons('house')).toEqual([])
})

test('a widget says how it went, and what never opened is not reported', async () => {
  handOver(hub.address)
  const says = () => phone.nativeUnlock.buttons('house').map(({ text }) => text)
  const attempt = phone.nativeUnlock.press('1:7')
  expect(says()).toEqual(['Opening…', ''])
  await attempt
  expect(says()).toEqual(['Command sent', ''])
  await vi.advanceTimersByTimeAsync(5000)
  expect(says()).toEqual(['Door closed', ''])

  hub.answerWith(2)
  await phone.nativeUnlock.press('1:7')
  expect(says()).toEqual(['Command failed', ''])
  await vi.advanceTimersByTimeAsync(15_000)
  expect(says()).toEqual(['State unknown', ''])

  module().setUnlockLease!(0)
  await phone.nativeUnlock.press('1:7')
  expect(opened()).toEqual([0])
  expect(phone.nativeUnlock.kept.pending).toHaveLength(1)
})

test('a widget sends people to the gate that may have moved', async () => {
  handOver(hub.address)
  world.radio.times = LINK_TIMES.realistic
  void phone.nativeUnlock.press('1:8')
  while (opened().length === 0) await vi.advanceTimersToNextTimerAsync()
  hub.rssi = null
  await vi.advanceTimersByTimeAsync(1000)
  expect(phone.nativeUnlock.buttons('house')[1]?.text).toBe('Check the door')
})

test('the near door is offered once when the phone comes to it with the app out of sight', async () => {
  const scanner = nativeModule('CloseScan') as Record<string, (config?: object) => void>
  const lock = { bleName: hub.name, displayName: 'Front door', moduleId: '12', rssiThreshold: -70 }
  const config = { locks: [lock], cooldownMs: 300_000, title: '{door} is nearby', body: '', action: 'Unlock' }
  const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)
  const titles = () => phone.notices.listed.map(({ title }) => title)

  phone.startApp()
  scanner.start!(config)
  phone.set({ appState: 'background' })
  await wait(10_000)
  hub.rssi = -90
  await wait(10_000)
  expect(titles()).toEqual([])
  hub.rssi = -60
  await wait(1000)
  expect(titles()).toEqual(['Front door is nearby'])

  phone.notices.press('near', 'unlock')
  expect(phone.link).toEqual({ path: 'zemi://near-unlock?id=12', initial: false })
  phone.set({ appState: 'background' })
  await wait(400_000)
  expect(titles()).toEqual([])

  hub.rssi = -90
  await wait(10_000)
  hub.rssi = -60
  await wait(1000)
  expect(titles()).toEqual(['Front door is nearby'])
  await wait(300_000)
  expect(titles()).toEqual([])
  scanner.stop!()
})
