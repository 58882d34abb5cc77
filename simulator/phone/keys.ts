import { p256 } from '@noble/curves/nist.js'
import type { SecureKeys } from '@/platform/contract'
import { fromBase64, toBase64 } from '../bytes'
import type { Phone, Shelf } from './device'

const shelfKey = (name: string) => `secure-key.${name}`

/** For what signs on this phone: the app and its native part. */
export function secretKey(shelf: Shelf, name: string) {
  const stored = shelf.getItem(shelfKey(name))
  return stored === null ? undefined : fromBase64(stored)
}

/** The phone's key store. Its keys stay on the phone when the app restarts or its data is cleared. */
export function createSecureKeys(phone: Phone): SecureKeys {
  const secretOf = (name: string) => {
    const secret = secretKey(phone.shelf, name)
    if (!secret) throw new Error(`no key named ${name}`)
    return secret
  }
  return {
    hasKey: name => phone.shelf.getItem(shelfKey(name)) !== null,
    generateKey: name =>
      phone.faults.around('generate key', () =>
        phone.shelf.setItem(shelfKey(name), toBase64(p256.utils.randomSecretKey())),
      ),
    getPublicKey: name =>
      phone.faults.around('public key', () => toBase64(p256.getPublicKey(secretOf(name), false))),
    sign: (name, data) =>
      phone.faults.around('sign', () => {
        const signature = p256.sign(fromBase64(data), secretOf(name), { lowS: false, format: 'der' })
        return toBase64(signature)
      }),
  }
}
