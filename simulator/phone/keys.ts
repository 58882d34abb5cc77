import { p256 } from '@noble/curves/nist.js'
import type { SecureKeys } from '@/platform/contract'
import { fromBase64, toBase64 } from '../bytes'
import type { Phone } from './device'

/** The phone's key store. Its keys stay on the phone when the app restarts or its data is cleared. */
export function createSecureKeys(phone: Phone): SecureKeys {
  const shelfKey = (name: string) => `secure-key.${name}`
  const secretOf = (name: string) => {
    const stored = phone.shelf.getItem(shelfKey(name))
    if (stored === null) throw new Error(`no key named ${name}`)
    return fromBase64(stored)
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
