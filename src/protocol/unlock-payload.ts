import { concatBytes } from '@/lib/bytes'

/** What the account's key signs: the hub's nonce, so that nobody can send the command again, and the command. */
export const messageToSign = (nonce: Uint8Array, cmd?: Uint8Array) => (cmd ? concatBytes(nonce, cmd) : nonce)

/** What a hub obeys: the public key, the signature as r and s, and the command. */
export const buildUnlockPayload = (publicKeyRaw: Uint8Array, sig: Uint8Array, cmd?: Uint8Array) =>
  concatBytes(publicKeyRaw, sig, ...(cmd ? [cmd] : []))
