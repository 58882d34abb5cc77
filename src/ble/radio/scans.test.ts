import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'
import { newWorld, seconds, type World } from '../../../simulator/test-world'

let world: World

/** A fresh start of the app on a phone that may be an old one. */
async function startApp(apiLevel = 34) {
  phone.facts.apiLevel = apiLevel
  vi.resetModules()
  return { ...(await import('../ble-link')), ...(await import('./scans')) }
}

beforeEach(() => {
  world = newWorld()
})

/** In the background time passes without the app's timers. */
const standStill = (hours: number) => vi.setSystemTime(Date.now() + hours * 3_600_000)

test('a new scan takes the slot, and what the old one leaves behind can not end it', async () => {
  const { startProximityScan, suspendScan } = await startApp()
  const hub = world.addHub({ id: 'A1B2C3D4' })
  const first = startProximityScan([hub.name], () => {})
  const resumeFirst = suspendScan()
  const sightings = vi.fn()
  const second = startProximityScan(['sorvand-a1b2c3d4'], sightings)
  resumeFirst()
  first()
  expect([first.live(), second.live()]).toEqual([false, true])
  await seconds(1)
  expect(sightings).toHaveBeenCalledWith('A1B2C3D4', hub.rssi)
})

test('a scan stays silent until the last one who needs the radio is done', async () => {
  const { startProximityScan, suspendScan } = await startApp()
  const hub = world.addHub()
  const sightings = vi.fn()
  startProximityScan([hub.name], sightings)
  const [resume, resumeToo] = [suspendScan(), suspendScan()]
  resume()
  resume()
  await seconds(1)
  expect(sightings).not.toHaveBeenCalled()
  resumeToo()
  await seconds(1)
  expect(sightings).toHaveBeenCalled()
})

test('a scan that Android would mute waits for its turn', async () => {
  const { startProximityScan, suspendScan } = await startApp()
  const hub = world.addHub()
  const sightings = vi.fn()
  startProximityScan([hub.name], sightings)
  for (let i = 0; i < 5; i++) {
    await seconds(1)
    suspendScan()()
  }
  sightings.mockClear()
  await seconds(24)
  expect(sightings).not.toHaveBeenCalled()
  await seconds(3)
  expect(sightings).toHaveBeenCalled()
})

test('a search that waits for its turn finds the hub all the same', async () => {
  const { scanForDevices, scanForLock } = await startApp()
  const hub = world.addHub()
  for (let i = 0; i < 5; i++) {
    scanForDevices(vi.fn(), vi.fn())
    await seconds(1)
  }
  const search = scanForLock(hub.name)
  await seconds(30)
  expect((await search).id).toBe(hub.address)
})

test('a search ends when the hub shows up, and gives up after 15 seconds', async () => {
  const { scanForLock } = await startApp()
  const hub = world.addHub()
  expect((await scanForLock(hub.name.toUpperCase())).id).toBe(hub.address)

  hub.rssi = null
  const search = expect(scanForLock(hub.name)).rejects.toThrow('Lock not found nearby')
  await seconds(15)
  await search

  const searchInPocket = expect(scanForLock(hub.name)).rejects.toThrow('Lock not found nearby')
  standStill(1)
  hub.rssi = -60
  await seconds(1)
  await searchInPocket
})

test('searches go on side by side, and a scan that is asked for meanwhile waits until they end', async () => {
  const { scanForLock, startProximityScan } = await startApp()
  const [near, far] = [world.addHub({ id: 'aaaaaaaa' }), world.addHub({ id: 'bbbbbbbb' })]
  far.rssi = null
  const first = scanForLock(far.name)
  await seconds(1)
  const sightings = vi.fn()
  const scan = startProximityScan([near.name], sightings)
  const second = scanForLock(near.name)
  await seconds(1)
  expect((await second).id).toBe(near.address)
  expect([scan.live(), sightings.mock.calls.length]).toEqual([true, 0])

  far.rssi = -80
  await seconds(1)
  expect((await first).id).toBe(far.address)
  expect(sightings).toHaveBeenCalled()
})

const refused = { answer: 'denied' as const }
test.each([
  { apiLevel: 34, change: { ...refused, granted: [] }, issue: 'permission_denied' },
  { apiLevel: 34, change: { ...refused, locationOn: false }, issue: undefined },
  { apiLevel: 30, change: { ...refused, locationOn: false }, issue: 'location_off' },
  { apiLevel: 30, change: { locationOn: false }, issue: undefined },
])('on Android API $apiLevel with $change a scan meets $issue', async ({ apiLevel, change, issue }) => {
  phone.set(change)
  const { ensureScanReady } = await startApp(apiLevel)
  expect(await ensureScanReady()).toBe(issue)
})

test('one question about permissions serves everybody who waits for it', async () => {
  phone.set({ granted: [], answer: 'never-ask-again' })
  const { requestBlePermissions, hasBlePermissions } = await startApp()
  phone.fault('permissions', 'late before', { ms: 1000 })
  const answers = Promise.all([requestBlePermissions(), requestBlePermissions()])
  await seconds(1)
  expect(await answers).toEqual(['blocked', 'blocked'])
  expect(await hasBlePermissions()).toBe(false)
})

test('setting up lists every device with a name until it is stopped', async () => {
  const { scanForDevices } = await startApp()
  const hub = world.addHub({ claimed: false })
  const devices = vi.fn()
  const issues = vi.fn()
  scanForDevices(devices, issues)()
  await seconds(1)
  expect(devices).not.toHaveBeenCalled()

  scanForDevices(devices, issues)
  await seconds(1)
  expect(devices).toHaveBeenCalledWith(hub.name, '//8A', hub.rssi, hub.address)
  phone.set({ bluetooth: 'PoweredOff' })
  expect(issues).toHaveBeenCalledWith('scan_error')
})

test('Bluetooth that is off makes the system ask, and its listener hears of every change', async () => {
  phone.set({ bluetooth: 'Resetting' })
  const { ensureBluetoothOn, setBluetoothPowerListener } = await startApp()
  const power = vi.fn()
  setBluetoothPowerListener(power)
  const asked = ensureBluetoothOn()
  await seconds(1)
  phone.set({ bluetooth: 'PoweredOff' })
  expect(await asked).toBe('off')
  expect(phone.opened.at(-1)).toContain('REQUEST_ENABLE')
  phone.set({ bluetooth: 'PoweredOn' })
  expect(power.mock.calls).toEqual([[false], [true]])
  expect(await ensureBluetoothOn()).toBe('on')
})
