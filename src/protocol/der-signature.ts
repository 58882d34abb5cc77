const FIELD = 32

/** Key stores answer with a DER sequence of r and s; hubs and the server take the two as fixed 32-byte fields. */
export function derToRawSignature(der: Uint8Array): Uint8Array {
  if (der[0] !== 0x30) throw new Error('bad DER: expected SEQUENCE')
  const length = der[1] ?? 0
  const raw = new Uint8Array(2 * FIELD)
  let at = length & 0x80 ? 2 + (length & 0x7f) : 2
  for (const end of [FIELD, 2 * FIELD]) {
    if (der[at] !== 0x02) throw new Error('bad DER: expected INTEGER')
    const next = at + 2 + (der[at + 1] ?? 0)
    let start = at + 2
    while (der[start] === 0 && start < next - 1) start++
    const value = der.subarray(start, next)
    if (value.length > FIELD) throw new Error('integer too large for P-256 field')
    raw.set(value, end - value.length)
    at = next
  }
  return raw
}

export const isUncompressedP256Key = (bytes: Uint8Array) => bytes.length === 65 && bytes[0] === 0x04
