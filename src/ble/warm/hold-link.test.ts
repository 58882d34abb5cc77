import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'
import { newWorld, seconds, type World } from '../../../simulator/test-world'

let world: World
beforeEach(() => {
  vi.resetModules()
  world = newWorld()
})

test('a link stays for as long as anybody holds it, and comes back with the app', async () => {
  const hub = world.addHub()
  const { hasWarmLink, holdLink } = await import('../ble-link')

  const [held, heldToo] = [1, 2].map(() => holdLink(hub.id, 2000, 90_000))
  await seconds(1)
  expect(hasWarmLink(hub.id)).toBe(true)
  held?.letGo()
  expect(hasWarmLink(hub.id)).toBe(true)

  phone.set({ appState: 'background' })
  await seconds(300)
  expect(hasWarmLink(hub.id)).toBe(false)
  phone.set({ appState: 'active' })
  await seconds(1)
  expect(hasWarmLink(hub.id)).toBe(true)

  heldToo?.letGo()
  expect(hasWarmLink(hub.id)).toBe(false)
})

test('a link makes way for another hub 12 seconds after somebody has asked for it, unless a page holds it', async () => {
  const [hub, other] = [world.addHub({ id: 'aaaaaaaa' }), world.addHub({ id: 'bbbbbbbb' })]
  const { hasWarmLink, holdLink, prewarm, warmForTap } = await import('../ble-link')
  const { passLinkOn } = await import('./hold-link')
  const staysAfter = async (wait: number) => {
    await seconds(wait)
    passLinkOn(other.id)
    return hasWarmLink(hub.id)
  }

  const { letGo } = holdLink(hub.id, 2000, 90_000)
  expect(await staysAfter(30)).toBe(true)
  letGo()
  await prewarm(hub.id)
  expect(await staysAfter(11)).toBe(true)
  warmForTap(hub.id)
  expect(await staysAfter(11)).toBe(true)
  expect(await staysAfter(1)).toBe(false)
})

test.each([
  { refused: 'Bluetooth', apiLevel: 34, phoneHas: { granted: [] } },
  { refused: 'to switch on the location', apiLevel: 30, phoneHas: { locationOn: false } },
])(
  'whoever refuses $refused is asked once, however long the page that holds the link stays open',
  async ({ apiLevel, phoneHas }) => {
    phone.facts.apiLevel = apiLevel
    phone.set({ ...phoneHas, answer: 'denied' })
    const { locationSwitch, permissions } = await import('@/platform')
    const questions = [vi.spyOn(permissions, 'request'), vi.spyOn(locationSwitch, 'turnOn')]
    const { holdLink } = await import('./hold-link')
    holdLink('aaaaaaaa', 2000, 90_000)
    await seconds(20)
    expect(Math.max(...questions.map(({ mock }) => mock.calls.length))).toBe(1)
  },
)
