import { concatBytes } from '@/lib/bytes'

// A hub's key list, keypad table and hours table are written to one characteristic; the tag says which one it is.
export const ALLOW_CHUNK_TAG = 2
export const ALLOW_CHUNK_V3_TAG = 3
export const KEYPAD_TABLE_CHUNK_TAG = 4
export const HOURS_TABLE_CHUNK_TAG = 5

/** Tag, offset and total length. */
export const ALLOW_CHUNK_HDR = 5

/** The most bytes in one write, with its header. */
export const OTA_MAX_CHUNK = 512

/** The payload of one write on a link with this MTU. */
export const otaChunkSize = (mtu: number) => Math.max(1, Math.min(OTA_MAX_CHUNK, mtu - 3))

export function planAllowlistChunks(table: Uint8Array, mtu: number, tag = ALLOW_CHUNK_TAG): Uint8Array[] {
  const size = Math.max(1, otaChunkSize(mtu) - ALLOW_CHUNK_HDR)
  const total = table.length
  const chunks: Uint8Array[] = []
  for (let at = 0; at < total; at += size) {
    const header = Uint8Array.of(tag, at >> 8, at, total >> 8, total)
    chunks.push(concatBytes(header, table.subarray(at, at + size)))
  }
  return chunks
}
