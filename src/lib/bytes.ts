import { hexToBytes as decodeHex } from '@noble/hashes/utils.js'

export { bytesToHex, concatBytes, utf8ToBytes as utf8Bytes } from '@noble/hashes/utils.js'

export function hexToBytes(text: string): Uint8Array {
  try {
    return decodeHex(text.trim())
  } catch {
    throw new Error('bad hex')
  }
}

const BASE64 = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/'
const BASE64_VALUE = new Map(Array.from(BASE64, (char, value) => [char, value]))

export function bytesToBase64(bytes: Uint8Array): string {
  let text = ''
  for (let i = 0; i < bytes.length; i += 3) {
    const [a = 0, b, c] = [bytes[i], bytes[i + 1], bytes[i + 2]]
    text += BASE64[a >> 2]
    text += BASE64[((a & 3) << 4) | ((b ?? 0) >> 4)]
    text += b === undefined ? '=' : BASE64[((b & 15) << 2) | ((c ?? 0) >> 6)]
    text += c === undefined ? '=' : BASE64[c & 63]
  }
  return text
}

/** Reads whatever it is given: radio stacks and servers break lines and leave padding out, which `atob` refuses. */
export function base64ToBytes(text: string): Uint8Array {
  const clean = text.replace(/[^A-Za-z0-9+/=]/g, '')
  const padding = clean.endsWith('==') ? 2 : clean.endsWith('=') ? 1 : 0
  const bytes = new Uint8Array(Math.max(0, Math.floor((clean.length * 3) / 4) - padding))
  let bits = 0
  let at = 0
  for (let i = 0; i < clean.length; i++) {
    bits = (bits << 6) | (BASE64_VALUE.get(clean.charAt(i)) ?? 0)
    if (i % 4 > 0 && at < bytes.length) bytes[at++] = bits >> (6 - 2 * (i % 4))
  }
  return bytes
}

/** Two absent values count as the same. */
export function sameBytes(a: Uint8Array | undefined, b: Uint8Array | undefined): boolean {
  if (!a || !b) return a === b
  return a.length === b.length && a.every((byte, i) => byte === b[i])
}
