import { createPublicKey, verify } from 'node:crypto'
import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'
import { newServer, type Server } from '../../../simulator/test-world'
import { signInApp } from '../session/test-sign-in'

const ANNA = '989120000001'
const BABAK = '989120000002'
const REGISTER = 'POST /devices/register_key/'
const MARKER = 'ble.account-key-v2.1'

let server: Server

beforeEach(() => {
  server = newServer()
})

async function startApp() {
  vi.resetModules()
  const { useAuthStore } = await import('../session/auth-store')
  const { tokens } = await import('../session/sign-in-storage')
  const { whenRestored } = await import('@/lib/saved-store')
  const keys = await import('./unlock-key')
  await Promise.all([tokens.hydrate(), whenRestored(useAuthStore)])
  return { ...keys, auth: useAuthStore.getState, signIn: (number: string) => signInApp(server, number) }
}

/** Checks as a hub does: with the registered public key, over the bytes that were signed. */
function accepts(publicKeyHex: string, bytes: Uint8Array, signature: Uint8Array) {
  const point = Buffer.from(publicKeyHex, 'hex')
  const [x, y] = [point.subarray(1, 33), point.subarray(33)].map(part => part.toString('base64url'))
  const key = createPublicKey({ key: { kty: 'EC', crv: 'P-256', x, y }, format: 'jwk' })
  return verify('sha256', bytes, { key, dsaEncoding: 'ieee-p1363' }, signature)
}

test('after a restart the server gets this phone’s key, and what the phone signs verifies against it', async () => {
  await (await startApp()).signIn(ANNA)
  const app = await startApp()
  expect(app.auth().token).toBeNull()

  const hashes = await Promise.all([app.ensureKeyRegistered(), app.ensureKeyRegistered()])
  expect(server.seen(REGISTER)).toMatchObject([{ body: { label: 'Simulated phone', credential_version: 2 } }])
  const [key] = server.records.keys
  expect(hashes).toEqual([key!.key_hash, key!.key_hash])

  const nonce = crypto.getRandomValues(new Uint8Array(16))
  const { accountId, publicKeyRaw, sign } = await app.makeSignCtx()
  expect(accountId).toBe(1)
  expect(Buffer.from(publicKeyRaw).toString('hex')).toBe(key!.public_key)
  expect(accepts(key!.public_key, nonce, await sign(nonce))).toBe(true)
})

test('a key that the server holds unbound is replaced once, also when the phone was cut off half-way', async () => {
  let app = await startApp()
  await app.signIn(ANNA)
  await app.ensureKeyRegistered()
  server.records.keys[0]!.credential_version = 1
  const changes = vi.fn()
  app.subscribeUnlockKeyChanges(changes)

  phone.fault('storage', 'fail before')
  await expect(app.ensureKeyRegistered()).rejects.toThrow('storage failed')
  expect(app.currentUnlockKeyName()).toBe('ble-passcode-account-1')

  const hash = await app.ensureKeyRegistered()
  expect(server.records.keys.map(key => [key.credential_version, key.key_hash === hash])).toEqual([
    [1, false],
    [2, true],
  ])
  expect(changes).toHaveBeenCalledOnce()
  expect(phone.shelf.getItem(MARKER)).toBe('2')

  app = await startApp()
  expect(await app.ensureUnlockKey()).toBe('ble-passcode-account-01')
  expect(await app.ensureKeyRegistered()).toBe(hash)
  expect(server.records.keys).toHaveLength(2)
})

test('a registration that outlives its user ends there, and the next user’s goes its own way', async () => {
  const app = await startApp()
  await app.signIn(ANNA)
  const release = server.hold(REGISTER)
  const late = app.ensureKeyRegistered().catch(error => error.message)
  await vi.advanceTimersByTimeAsync(0)

  app.auth().logout()
  await expect(app.ensureKeyRegistered()).rejects.toThrow('requires an authenticated account')
  await app.signIn(BABAK)
  await app.ensureKeyRegistered()
  release()
  expect(await late).toBe('BLE account changed')
  expect(server.records.keys.map(({ account }) => account)).toEqual([1, 2])
})

test('a registration whose token has expired renews it once, and costs nobody the sign-in', async () => {
  const app = await startApp()
  await app.signIn(ANNA)
  server.expireTokens()
  expect(await app.ensureKeyRegistered()).toMatch(/^[0-9a-f]{32}$/)
  expect(server.seen('POST /auth/refresh/')).toHaveLength(1)
  expect(app.auth().isAuthenticated).toBe(true)
})

test.each([
  { key_hash: 'A1'.repeat(16), taken: true },
  { key_hash: `${'a1'.repeat(15)}a`, taken: false },
  { key_hash: `${'a1'.repeat(15)}xy`, taken: false },
  { key_hash: undefined, taken: false },
])('a registration confirmed by $key_hash counts: $taken', async ({ key_hash, taken }) => {
  const app = await startApp()
  await app.signIn(ANNA)
  server.disturb(REGISTER, { status: 200, body: { credential_version: 2, key_hash } })
  const result = await app.ensureKeyRegistered().catch(error => error.message)
  expect(result).toBe(taken ? key_hash : 'Server did not confirm an account-bound unlock key')
})
