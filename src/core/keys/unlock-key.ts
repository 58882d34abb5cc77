import { base64ToBytes, bytesToBase64, bytesToHex } from '@/lib/bytes'
import { httpStatusOf } from '@/lib/http-failure'
import { safely } from '@/lib/safely'
import { savedText } from '@/lib/saved-record'
import { singleFlight } from '@/lib/single-flight'
import { facts } from '@/platform'
import { derToRawSignature, isUncompressedP256Key } from '@/protocol/der-signature'
import { type KeyRegistration, unlockingAPI } from '../api/unlocking'
import { currentSession, useAuthStore } from '../session/auth-store'
import { refreshSession } from '../session/session'
import { tokens } from '../session/sign-in-storage'
import { keyStore } from './secure-keys-native'

export const KEY_PASSCODE = 'ble-passcode'
/** Keys of this family ask for the person's finger or face; the app makes none of them. */
export const KEY_BIOMETRIC = 'ble-biometric'

const MIGRATED = '2'
const marker = (accountId: number) => savedText(`ble.account-key-v2.${accountId}`)
const firstKeyName = (accountId: number) => `${KEY_PASSCODE}-account-${accountId}`
const migratedKeyName = (accountId: number) => `${KEY_PASSCODE}-account-0${accountId}`

/** Signs as one account, whoever is signed in by then. */
export interface SignContext {
  accountId: number
  /** The uncompressed point, 65 bytes. */
  publicKeyRaw: Uint8Array
  /** Gives r and s, 32 bytes each. */
  sign(bytes: Uint8Array): Promise<Uint8Array>
}

/** By account; absent until its marker is read. */
const migrated = new Map<number, boolean>()
const publicKeys = new Map<string, Uint8Array>()
const listeners = new Set<() => void>()

const signedInId = () => useAuthStore.getState().user?.id

function requireAccount(): number {
  const accountId = signedInId()
  if (accountId === undefined) throw new Error('BLE key requires an authenticated account')
  return accountId
}

function requireSame(accountId: number) {
  if (signedInId() !== accountId) throw new Error('BLE account changed')
}

/** Tells when the account turns out to sign with another key than before. */
export function subscribeUnlockKeyChanges(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

function setMigrated(accountId: number) {
  migrated.set(accountId, true)
  if (signedInId() !== accountId) return
  for (const listener of [...listeners]) safely(listener)
}

const readMarker = singleFlight(async (accountId: number) => {
  const stored = await marker(accountId).read()
  if (migrated.has(accountId)) return
  if (stored === MIGRATED) setMigrated(accountId)
  else migrated.set(accountId, false)
})

/** Finds out which of its two keys the account uses. */
export async function hydrateUnlockKey(): Promise<void> {
  const accountId = requireAccount()
  if (!migrated.has(accountId)) await readMarker(accountId)
  requireSame(accountId)
}

export function currentUnlockKeyName(): string {
  const accountId = requireAccount()
  return migrated.get(accountId) ? migratedKeyName(accountId) : firstKeyName(accountId)
}

const createMissingKey = singleFlight(async (name: string) => {
  if (keyStore().hasKey(name)) return
  await keyStore().generateKey(name, name.startsWith(KEY_BIOMETRIC))
  publicKeys.delete(name)
})

export async function ensureUserKey(name = currentUnlockKeyName()): Promise<string> {
  await createMissingKey(name)
  return name
}

export async function ensureUnlockKey(): Promise<string> {
  await hydrateUnlockKey()
  return ensureUserKey()
}

export async function exportPublicKeyRaw(name = currentUnlockKeyName()): Promise<Uint8Array> {
  const known = publicKeys.get(name)
  if (known) return known
  const key = base64ToBytes(await keyStore().getPublicKey(name))
  if (!isUncompressedP256Key(key)) throw new Error('unexpected public key format')
  publicKeys.set(name, key)
  return key
}

export async function signNonce(
  name: string,
  bytes: Uint8Array,
  prompt = 'Unlock your door',
): Promise<Uint8Array> {
  return derToRawSignature(base64ToBytes(await keyStore().sign(name, bytesToBase64(bytes), prompt)))
}

export async function makeSignCtx(): Promise<SignContext> {
  const accountId = requireAccount()
  const name = await ensureUnlockKey()
  requireSame(accountId)
  const publicKeyRaw = await exportPublicKeyRaw(name)
  requireSame(accountId)
  return { accountId, publicKeyRaw, sign: bytes => signNonce(name, bytes) }
}

/** Makes the server know this phone's key, and gives the hash under which hubs list it. */
export async function ensureKeyRegistered(): Promise<string> {
  const accountId = signedInId()
  if (accountId === undefined || !accessToken()) {
    throw new Error('BLE key registration requires an authenticated account')
  }
  const session = currentSession()
  const hash = await registerAccount(accountId)
  registeredIn = session
  return hash
}

/** The sign-in with which the server took the phone's key. */
let registeredIn: number | undefined

/** Whether the server knows the phone's key. Only then do its key lists let this phone in. */
export const isKeyRegistered = () => registeredIn === currentSession()

/** After a restart the store has no token yet, but the sign-in storage does. */
const accessToken = () => useAuthStore.getState().token ?? tokens.access()

const registerAccount = singleFlight(async (accountId: number): Promise<string> => {
  let token = accessToken()

  /** The request names its token, so that the key can't land on another account; the caller renews it. */
  async function send(body: KeyRegistration) {
    try {
      return await unlockingAPI.registerKey(body, token)
    } catch (error) {
      if (httpStatusOf(error) !== 401) throw error
      requireSame(accountId)
      // Another request may have renewed it meanwhile.
      const held = accessToken()
      const renewed = held === token ? await refreshSession(currentSession()) : held
      requireSame(accountId)
      if (!renewed) throw error
      token = renewed
      return unlockingAPI.registerKey(body, token)
    }
  }

  async function register(name: string) {
    await ensureUserKey(name)
    requireSame(accountId)
    const key = await exportPublicKeyRaw(name)
    requireSame(accountId)
    const { data } = await send({
      public_key: bytesToHex(key),
      label: facts.model ?? undefined,
      credential_version: 2,
    })
    requireSame(accountId)
    return data
  }

  await hydrateUnlockKey()
  requireSame(accountId)
  const name = currentUnlockKeyName()
  const answer = await register(name)
  const newName = migratedKeyName(accountId)
  if (answer.credential_version !== 1 || name === newName) return confirmedHash(answer)

  // The server holds this key unbound to the account, so the account gets a second one. Until the marker is
  // written the next registration comes here again and finds the same new key.
  const hash = confirmedHash(await register(newName))
  await marker(accountId).write(MIGRATED)
  publicKeys.delete(name)
  setMigrated(accountId)
  requireSame(accountId)
  return hash
})

function confirmedHash(answer: { credential_version?: number; key_hash?: string }): string {
  const { credential_version, key_hash = '' } = answer
  if (credential_version === 2 && /^[0-9a-f]{32}$/i.test(key_hash)) return key_hash
  throw new Error('Server did not confirm an account-bound unlock key')
}
