import { generateKeyPairSync, sign } from 'node:crypto'
import { keyIdOf } from '../tables.ts'
import type { Server } from './index.ts'

/** The key with which the server itself commands hubs. It gets onto a hub's list by a phone only. */
export const records = () => ({ ownKey: newKey() })

function newKey() {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const { x = '', y = '' } = publicKey.export({ format: 'jwk' })
  const raw = Buffer.concat([Uint8Array.of(4), Buffer.from(x, 'base64url'), Buffer.from(y, 'base64url')])
  return { privateKey, raw, id: keyIdOf(raw) }
}

/** What a hub takes from whoever asked for the nonce. */
export function signCommand({ records: { ownKey } }: Server, nonce: Uint8Array, command: Uint8Array) {
  const message = Buffer.concat([nonce, command])
  const signature = sign('sha256', message, { key: ownKey.privateKey, dsaEncoding: 'ieee-p1363' })
  return Buffer.concat([ownKey.raw, signature, command])
}
