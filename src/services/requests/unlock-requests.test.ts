/*
 * Runs unlock requests against a simulated home and judges them by the pulses that its hubs have
 * carried out. `startApp` loads the app afresh on that home, signed in but locked; a test then
 * changes the lock, the list of hubs or the app state around `handleUnlock` and lets seconds pass
 * before it looks. `moves()` gives one list for each hub, the building first and the garage
 * second, so `[[0], []]` means one pulse at the building and none at the garage. Pulses add up
 * within a test: later expectations still contain the earlier ones.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { loadedStore } from '@/store/test-store'
import { phone } from '../../../simulator/phone/device'
import { type Home, newHome, seconds } from '../../../simulator/test-world'

const SARA = '989121110001'
const NEDA = '989121110003' // may only use the garage
const BUILDING = '4'
const GARAGE = '5'

let home: Home
beforeEach(() => {
  home = newHome()
})

/** The signed-in app with its lock up. */
async function startApp(number = SARA) {
  // The held request and the number of running ones live in module variables. Without the reset, a
  // request left over from one test could answer or block one in the next, so the modules are
  // imported after it.
  vi.resetModules()
  const useStore = await loadedStore(home.server, number)
  const { handleUnlock, hasOpenRequest } = await import('./unlock-requests')
  const { useAppUnlocked } = await import('@/core/session/app-lock')
  const { useSettings } = await import('@/settings/settings-store')
  const setUnlocked = (unlocked: boolean) => useAppUnlocked.getState().setUnlocked(unlocked)
  return { handleUnlock, hasOpenRequest, setUnlocked, store: useStore, settings: useSettings }
}

/** The commands that each hub has carried out. */
const moves = () => [...home.world.hubs.values()].map(hub => hub.pulses.map(({ opcode }) => opcode))

test('one request waits for the app lock: asked twice it opens once, for two hubs or after half a minute nothing', async () => {
  const { handleUnlock, hasOpenRequest, setUnlocked } = await startApp()
  // Unlocking is what releases a held request. The ten seconds leave its command time to reach the
  // hub before anybody counts.
  const pass = async () => {
    setUnlocked(true)
    await seconds(10)
    setUnlocked(false)
  }
  handleUnlock(BUILDING)
  // The same hub again neither replaces the held request nor marks it as conflicted. After 29
  // seconds it is still within the 30 that a request lives; the first pass uses it up, so the
  // second finds nothing.
  handleUnlock(BUILDING)
  await seconds(29)
  expect(moves()).toEqual([[], []])
  await pass()
  await pass()
  expect(moves()).toEqual([[0], []])

  handleUnlock(BUILDING)
  // A different hub marks the held request as conflicted. The next pass then drops it altogether
  // instead of choosing the first or the last.
  handleUnlock(GARAGE)
  await pass()
  expect(moves()).toEqual([[0], []])

  handleUnlock(BUILDING)
  expect(hasOpenRequest()).toBe(true)
  await seconds(31)
  expect(hasOpenRequest()).toBe(false)
  await pass()
  expect(moves()).toEqual([[0], []])
})

test('a request waits for the list of hubs, and for an app that comes back and may lock itself', async () => {
  const { handleUnlock, setUnlocked, store } = await startApp()
  setUnlocked(true)
  // While this answer is held back the list is still loading, so the request waits although the
  // app is unlocked. The end of the load releases it, with no further unlock.
  const answer = home.server.hold('GET /devices/')
  const load = store.getState().fetchAll()
  handleUnlock(BUILDING)
  await seconds(2)
  expect(moves()).toEqual([[], []])
  answer()
  await load
  await seconds(10)
  expect(moves()).toEqual([[0], []])

  phone.set({ appState: 'background' })
  handleUnlock(GARAGE)
  // Locks the app in the moment it becomes active. The release runs in a microtask, after such
  // listeners, so it finds the app locked and keeps the request; released at once, the garage
  // would open before the lock is up.
  const lock = phone.watch('appState', () => setUnlocked(false))
  phone.set({ appState: 'active' })
  lock()
  await seconds(5)
  expect(moves()).toEqual([[0], []])
  setUnlocked(true)
  await seconds(10)
  expect(moves()).toEqual([[0], [0]])
})

// A null request goes through the choice of a default hub, while a named one is looked up among
// the hubs that the person has. In the last case that lookup fails and the request ends there: the
// primary hub does not step in.
test.each([
  {
    who: SARA,
    asked: null,
    primary: null,
    opens: [[], []],
    because: 'two hubs, none of them the primary one',
  },
  { who: SARA, asked: null, primary: GARAGE, opens: [[], [0]], because: 'the primary hub' },
  {
    who: NEDA,
    asked: null,
    primary: null,
    opens: [[], [1]],
    because: 'the only hub, of which she may open the gate',
  },
  {
    who: NEDA,
    asked: BUILDING,
    primary: GARAGE,
    opens: [[], []],
    because: 'a hub that she has no access to',
  },
])('opens $opens: $because', async ({ who, asked, primary, opens }) => {
  const { handleUnlock, setUnlocked, settings } = await startApp(who)
  // The app is open here, so `handleUnlock` acts at once and the primary hub must be set before
  // it.
  settings.getState().setPrimaryLockId(primary)
  setUnlocked(true)
  handleUnlock(asked)
  await seconds(10)
  expect(moves()).toEqual(opens)
})

test('a gate that somebody holds open while their request waits is not asked to move again', async () => {
  // Nothing else keeps it from the second press: no sensor tells that it is open, and its hub isn't busy any more.
  home.world.hub('50e5fa38').setDoor({ paired: false })
  const { handleUnlock, setUnlocked, store } = await startApp(NEDA)
  setUnlocked(true)
  const answer = home.server.hold('GET /devices/')
  const load = store.getState().fetchAll()
  handleUnlock(GARAGE)
  await seconds(1)
  // The request is one second old at this press. When the list arrives about four seconds later,
  // the last command is some 4 seconds old and the request 5: the door was moved after it was
  // asked for, so the request is dropped.
  await store.getState().toggleLock(GARAGE)
  expect(moves()).toEqual([[], [1]])
  await seconds(4)
  answer()
  await load
  await seconds(10)
  expect(moves()).toEqual([[], [1]])
})

test('a gate that stands open is not closed by a request to open it', async () => {
  const { handleUnlock, setUnlocked, store } = await startApp(NEDA)
  setUnlocked(true)
  home.world.hub('50e5fa38').setDoor({ paired: true, open: true })
  // The store has to hear of the open door first, as the decision rests on its state. The refused
  // request is not kept for later, which is why the test asks again once the gate is closed.
  await store.getState().pollDoors()
  handleUnlock(GARAGE)
  await seconds(10)
  expect(moves()).toEqual([[], []])
  home.world.hub('50e5fa38').setDoor({ open: false })
  await store.getState().pollDoors()
  handleUnlock(GARAGE)
  await seconds(10)
  expect(moves()).toEqual([[], [1]])
})

test('a request opens nothing for the person who signs in next', async () => {
  const { handleUnlock, setUnlocked, store } = await startApp()
  handleUnlock(GARAGE)
  // Neda may use the garage, so access alone would not stop this request. It ends because it
  // carries the session in which it was made.
  await signInApp(home.server, NEDA)
  await store.getState().fetchAll()
  setUnlocked(true)
  await seconds(10)
  expect(moves()).toEqual([[], []])
})
