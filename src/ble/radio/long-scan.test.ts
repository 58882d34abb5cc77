import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'
import type { Surroundings } from '../../../simulator/phone/surroundings'
import { newWorld, seconds, type World } from '../../../simulator/test-world'

let world: World
beforeEach(() => {
  vi.resetModules()
  world = newWorld()
})

async function listen() {
  const link = { ...(await import('../ble-link')), ...(await import('./scans')) }
  const hub = world.addHub()
  const sightings = vi.fn()
  const stop = link.keepScanning([hub.name], sightings)
  /** Whether the hub is heard now. */
  async function hears() {
    await seconds(1)
    sightings.mockClear()
    await seconds(1)
    return sightings.mock.calls.length > 0
  }
  return { ...link, hub, stop, hears }
}

test('a long scan leaves the radio to every other one, and goes on after it', async () => {
  const { hub, hears, stop, scanForDevices, scanForLock } = await listen()
  expect(await hears()).toBe(true)
  const stopOther = scanForDevices(vi.fn(), vi.fn())
  expect(await hears()).toBe(false)
  stopOther()
  expect(await hears()).toBe(true)

  hub.rssi = null
  const search = expect(scanForLock(hub.name)).rejects.toThrow('Lock not found nearby')
  await seconds(15)
  await search
  hub.rssi = -60
  expect(await hears()).toBe(true)
  stop()
  expect(await hears()).toBe(false)
})

const away: [string, Partial<Surroundings>, Partial<Surroundings>][] = [
  ['in the background', { appState: 'background' }, { appState: 'active' }],
  ['without Bluetooth', { bluetooth: 'PoweredOff' }, { bluetooth: 'PoweredOn' }],
]
test.each(away)('%s a long scan is silent, and it comes back by itself', async (_, leave, comeBack) => {
  const { hears } = await listen()
  phone.set(leave)
  expect(await hears()).toBe(false)
  phone.set(comeBack)
  expect(await hears()).toBe(true)
})

test('a long scan begins when the user gives the permission for it', async () => {
  phone.set({ granted: [] })
  const { hears, requestBlePermissions } = await listen()
  expect(await hears()).toBe(false)
  await requestBlePermissions()
  expect(await hears()).toBe(true)
})

test('a silenced long scan stays silent until it is resumed', async () => {
  const { hears, suspendScan } = await listen()
  const resume = suspendScan()
  await seconds(11 * 60)
  expect(await hears()).toBe(false)
  resume()
  expect(await hears()).toBe(true)
})
