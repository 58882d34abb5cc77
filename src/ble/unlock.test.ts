import { beforeEach, expect, test, vi } from 'vitest'
import { base64ToBytes } from '@/lib/bytes'
import { createHome } from '../../simulator/home'
import type { Hub, HubOptions } from '../../simulator/hub'
import { phone } from '../../simulator/phone/device'
import { createWorld, type World } from '../../simulator/world'

const OPEN = Uint8Array.of(0, 0x01, 0xf4, 0x80, 0, 0)

let world: World

beforeEach(() => {
  vi.useFakeTimers()
  phone.faults.clear()
  for (const key of ['ble_conservative', 'ble_device_ids']) phone.shelf.removeItem(key)
  phone.set({ bluetooth: 'PoweredOn', answer: 'granted' })
  world = createWorld()
  phone.join(world)
})

async function startApp() {
  vi.resetModules()
  return {
    ...(await import('./ble-link')),
    ...(await import('./warm-link')),
    ...(await import('./conservative-phone')),
    ...(await import('@/core/unlock-key')),
  }
}
type App = Awaited<ReturnType<typeof startApp>>

/** A key of this phone, without an account behind it. */
async function signerOf(app: App) {
  await app.ensureUserKey('test')
  return {
    publicKeyRaw: await app.exportPublicKeyRaw('test'),
    sign: (bytes: Uint8Array) => app.signNonce('test', bytes),
  }
}

async function withHub(options: HubOptions = {}) {
  const app = await startApp()
  const signer = await signerOf(app)
  const hub = world.addHub({ keys: [signer.publicKeyRaw], ...options })
  return { app, signer, hub, options: { ...signer, cmd: OPEN } }
}

const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)
const movesOf = (hub: Hub) => hub.pulses.map(({ opcode, ms }) => [opcode, ms])

test('touch and hold: after the hold one write and one read open the door', async () => {
  const { app, hub, signer, options } = await withHub()
  app.rememberDeviceId(hub.id, hub.address)
  const presign = async (message: Uint8Array) => ({
    publicKeyRaw: signer.publicKeyRaw,
    sig: await signer.sign(message),
  })
  app.warmForTap(hub.id, presign, undefined, OPEN)
  await seconds(0.5)

  phone.faults.taken.length = 0
  expect(await app.bleUnlock(hub.id, { ...options, keepLink: true })).toBe(1)
  expect(phone.faults.taken).toEqual(['write 0003', 'read 0006'])
  expect(movesOf(hub)).toEqual([[0, 500]])
})

test('a link that is cut right after the write leaves the outcome unknown, and nothing is sent again', async () => {
  const { app, hub, options } = await withHub()
  phone.fault('write 0003', 'drop after')
  await expect(app.bleUnlock(hub.id, options)).rejects.toMatchObject({ delivery: 'unknown' })
  await seconds(60)
  expect(hub.verdicts).toEqual([1])
})

test('a hub that a scan found yesterday is opened today without a scan', async () => {
  const { app, hub, options } = await withHub()
  await app.bleUnlock(hub.id, options)
  await seconds(86_400)

  const restarted = await startApp()
  phone.faults.taken.length = 0
  expect(await restarted.bleUnlock(hub.id, options)).toBe(1)
  expect(phone.faults.taken).not.toContain('scan')
  expect(movesOf(hub)).toHaveLength(2)
})

test('a hub that does not know the key gets the list and opens on the second payload', async () => {
  const home = createHome()
  phone.join(home.world)
  const app = await startApp()
  const { authAPI, devicesAPI } = await import('@/core/api-client')
  const { useAuthStore } = await import('@/core/auth-store')
  const { data: session } = await authAPI.login({ username: '989121110001', password: 'sara-home' })
  useAuthStore.getState().login(session.user, session.token, session.refresh)

  async function refreshAllowlist() {
    await app.ensureKeyRegistered()
    const { data: list } = await devicesAPI.getAllowlist(5)
    const hours = await devicesAPI.getHoursTable(5)
    return {
      version: list.version,
      blob: base64ToBytes(list.blob),
      blobV3: base64ToBytes(list.blob_v3 ?? ''),
      hoursRequired: list.hours_required ?? undefined,
      hours: { version: hours.version, blob: base64ToBytes(hours.blob), issuedAt: hours.issued_at },
    }
  }
  const hub = home.world.hubs.get('50e5fa38')!
  const options = {
    ...(await app.makeSignCtx()),
    cmd: OPEN,
    refreshAllowlist,
    refreshSigner: app.makeSignCtx,
  }
  expect(await app.bleUnlock(hub.id, options)).toBe(1)
  expect(hub.verdicts).toEqual([2, 1])
  expect(movesOf(hub)).toEqual([[0, 500]])
})
