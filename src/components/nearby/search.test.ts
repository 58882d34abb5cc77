import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'
import { newWorld, seconds, type World } from '../../../simulator/test-world'

let world: World
beforeEach(() => {
  vi.resetModules()
  world = newWorld()
})

/** A page that searches for hubs. */
async function openPage() {
  const { searchNearby } = await import('./search')
  const { scanHubs } = await import('./hubs')
  const page = { status: '', found: [] as string[], starts: 0 }
  const search = searchNearby(scanHubs, {
    onStart: () => page.starts++,
    onNews: ({ status, found }) => Object.assign(page, { status, found: found.map(({ id }) => id) }),
  })
  return Object.assign(page, search)
}

test('the search lasts 12 s from when the phone listens, also when Android would mute it at first', async () => {
  world.addHub({ id: 'a1b2c3d4' })
  for (let visit = 0; visit < 5; visit++) {
    const page = await openPage()
    await seconds(1)
    expect(page).toMatchObject({ status: 'searching', found: ['A1B2C3D4'] })
    page.stop()
  }
  const page = await openPage()
  await seconds(20)
  expect(page).toMatchObject({ status: 'waiting', found: [] })
  await seconds(8)
  expect(page).toMatchObject({ status: 'searching', found: ['A1B2C3D4'] })
  await seconds(12)
  expect(page).toMatchObject({ status: 'done', found: ['A1B2C3D4'] })
})

test('a search that was left or begun anew leaves neither its scan nor its timer behind', async () => {
  const left = await openPage()
  left.stop()
  const page = await openPage()
  await seconds(11)
  page.again()
  await seconds(11)
  expect([left.starts, page.starts, page.status]).toEqual([0, 2, 'searching'])

  const setScanning = vi.spyOn(phone.port!, 'setScanning')
  page.stop()
  await seconds(60)
  expect(page.status).toBe('searching')
  expect(setScanning.mock.calls).toEqual([[false]])
})

test.each([
  { apiLevel: 34, lacks: { granted: [] }, status: 'denied' },
  { apiLevel: 30, lacks: { locationOn: false }, status: 'failed' },
])('whoever says no is not asked again by the return from the question, but by a press: $lacks', async c => {
  phone.facts.apiLevel = c.apiLevel
  world.addHub({ id: 'a1b2c3d4' })
  phone.set({ ...c.lacks, answer: 'denied' })
  const page = await openPage()
  phone.set({ appState: 'background' })
  await seconds(1)
  phone.set({ appState: 'active', answer: 'granted' })
  await seconds(1)
  expect(page.status).toBe(c.status)
  page.again()
  await seconds(1)
  expect(page).toMatchObject({ status: 'searching', found: ['A1B2C3D4'] })
})

test('the search goes on when Bluetooth or the app comes back, and still asks for what it needs', async () => {
  world.addHub({ id: 'a1b2c3d4' })
  phone.set({ bluetooth: 'PoweredOff', granted: [] })
  const page = await openPage()
  await seconds(1)
  expect(page.status).toBe('off')
  phone.set({ bluetooth: 'PoweredOn' })
  await seconds(1)
  expect(page.found).toEqual(['A1B2C3D4'])

  phone.set({ appState: 'background' })
  vi.setSystemTime(Date.now() + 3_600_000)
  phone.set({ appState: 'active' })
  await seconds(11)
  expect(page).toMatchObject({ status: 'searching', found: ['A1B2C3D4'] })
})
