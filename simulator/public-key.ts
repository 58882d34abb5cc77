import { createPublicKey, type KeyObject } from 'node:crypto'

/** None when the bytes are not an uncompressed point of the P-256 curve. */
export function readPublicKey(bytes: Uint8Array): KeyObject | undefined {
  if (bytes.length !== 65 || bytes[0] !== 4) return undefined
  const [x, y] = [bytes.subarray(1, 33), bytes.subarray(33)].map(part =>
    Buffer.from(part).toString('base64url'),
  )
  try {
    return createPublicKey({ key: { kty: 'EC', crv: 'P-256', x, y }, format: 'jwk' })
  } catch {
    return undefined
  }
}
