import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { phone } from '../../../../simulator/phone/device'
import { LINK_TIMES } from '../../../../simulator/radio'
import { createSigner } from '../../../../simulator/signer'
import { type Home, newHome } from '../../../../simulator/test-world'

const GARAGE = 5
const HUB = '50e5fa38'
const CURSOR = 'zemi-keypad-log-cursor'

let home: Home
const hub = () => home.world.hub(HUB)
const passed = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(() => {
  home = newHome()
  home.server.records.keypadReleases.set(GARAGE, 0)
  hub().network.state = 2
})

async function startApp() {
  vi.resetModules()
  const { useStore } = await import('../../device-store')
  const { useAuthStore } = await import('@/core/session/auth-store')
  const { dropWarm, prewarm } = await import('@/ble/ble-index')
  await signInApp(home.server, '989121110001')
  await useStore.getState().fetchAll()
  return {
    store: useStore.getState,
    signOut: () => useAuthStore.getState().logout(),
    /** As when Home hears the hub. */
    async comeBy() {
      await prewarm(HUB)
      await passed(1000)
      dropWarm()
      await passed(100)
    },
  }
}

/** So many openings by a keypad. */
function openings(count: number) {
  const { publicKeyRaw } = createSigner(phone)
  hub().allow(publicKeyRaw)
  for (let i = 0; i < count; i++) hub().keypads.open(publicKeyRaw, 0)
}

const told = () => home.server.records.events.filter(({ event_data }) => event_data.method === 'keypad')

test('the server learns once of all that happened at a keypad, but for what nobody can read', async () => {
  openings(200)
  hub().keypads.log[120]![30]! ^= 1
  const first = await startApp()
  for (let i = 0; i < 3; i++) await first.comeBy()
  expect(told()).toHaveLength(48)

  phone.fault('read 000d', 'drop before', { skip: 2 })
  await first.comeBy()
  await first.comeBy()
  expect(told()).toHaveLength(48)
  await passed(60_000)
  home.server.disturb('POST /devices/5/keypad_log/', 'lose answer')
  await first.comeBy()
  expect(told()).toHaveLength(64)

  const second = await startApp()
  for (let i = 0; i < 12; i++) await second.comeBy()
  expect(told()).toHaveLength(199)
  expect(phone.shelf.getItem(CURSOR)).toBe(JSON.stringify({ [HUB]: 200 }))
  home.server.requests.length = 0
  await second.comeBy()
  expect(home.server.seen('POST /devices/5/keypad_log/')).toEqual([])
})

test('whoever signs out meanwhile leaves no note of what they passed on', async () => {
  openings(3)
  const { comeBy, store, signOut } = await startApp()
  const answer = home.server.hold('POST /devices/5/keypad_log/')
  await comeBy()
  store().reset()
  signOut()
  answer()
  await passed(1000)
  expect(told()).toHaveLength(3)
  expect(phone.shelf.getItem(CURSOR)).toBeNull()
})

test('a hold gets the link between two reads of the log; what was read is passed on, the rest at the next chance', async () => {
  openings(20)
  const { comeBy } = await startApp()
  const { prewarm, dropWarm } = await import('@/ble/ble-index')
  const { beginUnlocking } = await import('@/ble/unlock/unlocking')
  home.world.radio.times = LINK_TIMES.realistic
  void prewarm(HUB)
  const reads = () => phone.faults.taken.filter(step => step === 'read 000d').length
  while (reads() < 2) await passed(20)
  const endHold = beginUnlocking(HUB)
  await passed(2000)
  expect([reads(), told().length]).toEqual([2, 8])

  endHold()
  home.world.radio.times = LINK_TIMES.none
  dropWarm()
  await passed(100)
  await comeBy()
  await comeBy()
  expect(told()).toHaveLength(20)
})

test('a hub that doesn’t keep its new codes is spared for ten minutes, and its log goes on', async () => {
  hub().keypads.keepsTable = true
  const { comeBy } = await startApp()
  const writes = () => hub().refusedTables.filter(reason => reason.startsWith('keypad table')).length
  await comeBy()
  openings(2)
  await comeBy()
  expect([writes(), told().length]).toEqual([1, 2])
  await passed(600_000)
  await comeBy()
  expect(writes()).toBe(2)
})
