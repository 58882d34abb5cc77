import type { SecureKeys } from '../contract'

/**
 * Keys live in the browser's database and can't be taken out of it. Which names exist is noted beside it,
 * because `hasKey` answers at once and the database doesn't.
 */
const mark = (name: string) => `secure-key:${name}`
const algorithm = { name: 'ECDSA', namedCurve: 'P-256' }

function request<T>(run: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const opening = indexedDB.open('secure-keys', 1)
    opening.onupgradeneeded = () => opening.result.createObjectStore('keys')
    opening.onerror = () => reject(opening.error)
    opening.onsuccess = () => {
      const answer = run(opening.result.transaction('keys', 'readwrite').objectStore('keys'))
      answer.onsuccess = () => resolve(answer.result)
      answer.onerror = () => reject(answer.error)
      opening.result.close()
    }
  })
}

async function keyPair(name: string): Promise<CryptoKeyPair> {
  const found = await request<CryptoKeyPair | undefined>(store => store.get(name))
  if (found) return found
  // A browser may drop its database alone. Without the mark the next hold makes a new key.
  localStorage.removeItem(mark(name))
  throw new Error('No such key')
}

const toBase64 = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes))
const fromBase64 = (text: string) => Uint8Array.from(atob(text), char => char.charCodeAt(0))

/** An ASN.1 INTEGER: no leading zeros, and one where the number would read as negative. */
function integer(bytes: Uint8Array): number[] {
  const start = bytes.findIndex(byte => byte !== 0)
  const digits = start < 0 ? [0] : [...bytes.subarray(start)]
  if ((digits[0] ?? 0) > 127) digits.unshift(0)
  return [2, digits.length, ...digits]
}

export const secureKeys: SecureKeys = {
  hasKey: name => localStorage.getItem(mark(name)) !== null,
  async generateKey(name) {
    const pair = await crypto.subtle.generateKey(algorithm, false, ['sign', 'verify'])
    // Another tab may just have made one, and told the server: that one serves both.
    await request(store => store.add(pair, name)).catch(() => keyPair(name))
    localStorage.setItem(mark(name), '1')
  },
  async getPublicKey(name) {
    const { publicKey } = await keyPair(name)
    return toBase64(new Uint8Array(await crypto.subtle.exportKey('raw', publicKey)))
  },
  async sign(name, data) {
    const { privateKey } = await keyPair(name)
    const signature = await crypto.subtle.sign(
      { name: 'ECDSA', hash: 'SHA-256' },
      privateKey,
      fromBase64(data),
    )
    const raw = new Uint8Array(signature)
    const body = [...integer(raw.subarray(0, 32)), ...integer(raw.subarray(32))]
    return toBase64(Uint8Array.of(0x30, body.length, ...body))
  },
}
