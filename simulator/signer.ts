import { p256 } from '@noble/curves/nist.js'
import type { Phone } from './phone/device.ts'

/** An unlock key without an account behind it, in the two shapes in which the app signs with one. */
export function createSigner(phone: Phone) {
  const secret = p256.utils.randomSecretKey()
  const publicKeyRaw = p256.getPublicKey(secret, false)
  const sign = (message: Uint8Array) =>
    phone.faults.around('sign', () => p256.sign(message, secret, { lowS: false }))
  return {
    publicKeyRaw,
    sign,
    presign: async (message: Uint8Array) => ({ publicKeyRaw, sig: await sign(message) }),
  }
}
