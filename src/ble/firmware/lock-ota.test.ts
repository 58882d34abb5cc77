import { beforeEach, expect, test, vi } from 'vitest'
import type { Hub, HubOptions } from '../../../simulator/hub'
import { phone } from '../../../simulator/phone/device'
import { LINK_TIMES } from '../../../simulator/radio'
import { newRelease, pack, writeManifest } from '../../../simulator/releases'
import { createSigner } from '../../../simulator/signer'
import { newWorld, type World } from '../../../simulator/test-world'
import type { OtaPhase } from './lock-ota'

let world: World

beforeEach(() => {
  world = newWorld()
})

async function startApp() {
  vi.resetModules()
  return { ...(await import('../ble-link')), ...(await import('./lock-ota')) }
}

/** The newest release as the server gives it. */
function imageOf(version: number, encoding: 'raw' | 'deflate' = 'deflate') {
  const release = newRelease(version)
  const bytes = encoding === 'raw' ? release.image : pack(release.image)
  return { version, encoding, bytes, manifest: writeManifest(release) }
}

const damaged = () => {
  const image = imageOf(38, 'raw')
  return { ...image, bytes: image.bytes.toReversed() }
}

type App = Awaited<ReturnType<typeof startApp>>
/** Runs an update while time passes, and answers how it ended. */
async function update(app: App, hub: Hub, image = imageOf(38), signal?: AbortSignal) {
  const phases = new Set<OtaPhase>()
  let end: unknown
  const onProgress = ({ phase }: { phase: OtaPhase }) => void phases.add(phase)
  app.runOta(hub.id, image, { signal, onProgress }).then(
    version => (end = version),
    ({ kind, message, code }) => (end = [kind, message, code]),
  )
  while (end === undefined) await vi.advanceTimersByTimeAsync(100)
  return { end, phases: [...phases] }
}

test.each([
  ['packed', 19, imageOf(38)],
  ['raw', 12, imageOf(38, 'raw')],
])('a %s image brings a hub from %i to 38', async (_, firmware, image) => {
  const app = await startApp()
  const hub = world.addHub({ firmware })
  await app.prewarm(hub.id)
  phone.fault('disconnect', 'late before', { ms: 300 })
  world.radio.times = LINK_TIMES.realistic
  const { end, phases } = await update(app, hub, image)
  expect(end).toBe(38)
  expect(hub.firmware).toBe(38)
  expect(phases).toEqual(['connecting', 'sending', 'restarting', 'verifying'])
})

test.each<[string, Partial<HubOptions>, (hub: Hub) => void, ReturnType<typeof imageOf>, unknown]>([
  ['has the version already', { firmware: 38 }, () => {}, damaged(), 38],
  [
    'can unpack no image',
    { firmware: 12 },
    () => {},
    imageOf(38),
    ['failed', 'Lock needs the uncompressed image', 13],
  ],
  [
    'is busy',
    {},
    hub => hub.updates.refusals.push(10),
    imageOf(38),
    ['failed', 'OTA begin rejected (err 10)', 10],
  ],
  ['gets a damaged image', {}, () => {}, damaged(), ['failed', 'OTA end failed (err 6)', 6]],
  [
    'falls back to its old firmware',
    {},
    hub => (hub.updates.fallsBack = true),
    imageOf(38),
    ['failed', 'Could not verify the new firmware version', undefined],
  ],
  [
    'is out of reach',
    {},
    hub => (hub.rssi = null),
    imageOf(38),
    ['failed', 'Lock not found nearby', undefined],
  ],
  [
    'meets a phone without Bluetooth',
    {},
    () => phone.set({ bluetooth: 'PoweredOff' }),
    imageOf(38),
    ['unavailable', 'Bluetooth is PoweredOff', undefined],
  ],
])('a hub that %s', async (_, options, prepare, image, end) => {
  const app = await startApp()
  const hub = world.addHub({ firmware: 21, ...options })
  prepare(hub)
  expect((await update(app, hub, image)).end).toEqual(end)
  expect(hub.firmware).toBe(options.firmware ?? 21)
})

const NOT_VERIFIED = ['failed', 'Could not verify the new firmware version', undefined]

test.each<[string, () => void, firmware: number, end: unknown]>([
  ['while it tells how it went', () => phone.fault('read 0007', 'drop before', { skip: 1 }), 38, 38],
  ['after the last command', () => phone.fault('write 0007', 'drop after', { skip: 1 }), 38, 38],
  ['before it', () => phone.fault('write 0007', 'drop before', { skip: 1 }), 21, NOT_VERIFIED],
  ['for good', () => phone.fault('connect', 'fail before', { skip: 1, times: 99 }), 38, NOT_VERIFIED],
])('a hub whose link is lost %s has the last word', async (_, cut, firmware, end) => {
  const app = await startApp()
  const hub = world.addHub({ firmware: 21 })
  cut()
  expect((await update(app, hub)).end).toEqual(end)
  expect(hub.firmware).toBe(firmware)
})

test('cancelling while a write hangs closes the connection, and the door opens again', async () => {
  const app = await startApp()
  const signer = createSigner(phone)
  const hub = world.addHub({ firmware: 21, keys: [signer.publicKeyRaw] })
  phone.fault('write 0008', 'hang before', { skip: 40, times: 99 })
  const control = new AbortController()
  // The phone takes the link for open a while longer.
  setTimeout(() => control.abort(), 2000)
  const start = Date.now()
  const { end } = await update(app, hub, imageOf(38, 'raw'), control.signal)
  expect(end).toEqual(['cancelled', 'Cancelled', undefined])
  expect(Date.now() - start).toBeLessThan(5000)
  expect(await app.bleUnlock(hub.id, signer)).toBe(1)
  expect(hub.pulses).toHaveLength(1)
})

test.each([
  ['before', 1000, 'fail before'],
  ['while', 5000, 'hang before'],
] as const)('a phone that slept %s it looked for the new version looks again', async (_, ms, fault) => {
  const app = await startApp()
  const hub = world.addHub({ firmware: 21 })
  setTimeout(() => vi.setSystemTime(Date.now() + 600_000), ms)
  phone.fault('read 0005', fault, { skip: 1 })
  expect((await update(app, hub)).end).toBe(38)
})
