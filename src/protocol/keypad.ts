import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex } from '@/lib/bytes'
import { uuid } from './gatt'
import { ALLOW_CHUNK_HDR, OTA_MAX_CHUNK, planAllowlistChunks } from './tables'

// A keypad hangs beside the door and has a radio of its own; its hub obeys it.

/** The keypad's one service; every characteristic below belongs to it. */
export const KP_SVC_UUID = uuid('0101')
export const KP_INFO_UUID = uuid('0102')
export const KP_PUBKEY_UUID = uuid('0103')
export const KP_PINS_UUID = uuid('0104')
export const KP_PROOF_UUID = uuid('0105')
export const KP_ACK_UUID = uuid('0106')

/** The lowest firmware that takes codes and acknowledges them. */
export const KP_ACK_FW = 3
/** From here on the hub checks the codes; the keypad only learns which hub it belongs to. */
export const KP_SEALED_FW = 4
export const KP_ACK_LEN = 40
export const KP_PROOF_LEN = 32

/** What a keypad calls itself over the radio, with its id behind it. */
export const KEYPAD_NAME_PREFIX = 'Zemi-KP-'

const KEYPAD_ID = /^[0-9a-f]{8}$/i

/** Keypad ids are 8 hexadecimal digits, here always in upper case. */
export const keypadBleName = (keypadId: string) => KEYPAD_NAME_PREFIX + keypadId.toUpperCase()

export function keypadIdFromBleName(name: string): string | undefined {
  const id = name.slice(KEYPAD_NAME_PREFIX.length)
  return name.startsWith(KEYPAD_NAME_PREFIX) && KEYPAD_ID.test(id) ? id.toUpperCase() : undefined
}

/** Undefined for what is no uncompressed P-256 key. */
export function keypadIdFromPubkey(publicKey: Uint8Array): string | undefined {
  if (publicKey.length !== 65 || publicKey[0] !== 4) return undefined
  return bytesToHex(sha256(publicKey).subarray(0, 4)).toUpperCase()
}

export interface KeypadInfo {
  fw: number
  keypadId: string
  /** Version of the codes that it holds; 0 for none. */
  pinVersion: number
  count: number
  /** The hub that it belongs to. */
  lockId?: string
  /** Unix seconds; 0 when it doesn't tell. */
  clock: number
  clockSet: boolean
}

/** A keypad describes itself as "KP|f4|1A2B3C4D|v7|n3|l40D3E521|t1772359200|c1". */
export function parseKeypadInfo(text: string): KeypadInfo | undefined {
  const [kind, firmware, id = '', ...fields] = text.trim().split('|')
  const fw = /^f(\d+)$/.exec(firmware ?? '')?.[1]
  if (kind !== 'KP' || !fw || !KEYPAD_ID.test(id)) return undefined
  const values = new Map(fields.map(field => [field[0], field.slice(1)]))
  const count = (key: string) => (/^\d+$/.test(values.get(key) ?? '') ? Number(values.get(key)) : 0)
  const lockId = values.get('l') ?? ''
  return {
    fw: Number(fw),
    keypadId: id.toUpperCase(),
    pinVersion: count('v'),
    count: count('n'),
    lockId: KEYPAD_ID.test(lockId) ? lockId.toUpperCase() : undefined,
    clock: count('t'),
    clockSet: values.get('c') !== '0',
  }
}

const BLOB_HEADER = 25
const BLOB_ENTRY = 25
const BLOB_TRAILER = 64

export interface PinBlobHeader {
  keypadId: string
  version: number
}

/** What a keypad gets from the server: whose it is, then entries and a seal that only the keypad reads. */
export function parsePinBlobHeader(blob: Uint8Array): PinBlobHeader | undefined {
  const length = BLOB_HEADER + BLOB_ENTRY * (blob[BLOB_HEADER - 1] ?? 0) + BLOB_TRAILER
  const keypadId = String.fromCharCode(...blob.subarray(0, 8))
  if (blob.length !== length || !KEYPAD_ID.test(keypadId)) return undefined
  return { keypadId: keypadId.toUpperCase(), version: u32(blob, 8) }
}

/** The version of the codes that a keypad acknowledges. */
export const keypadAckVersion = (ack: Uint8Array) => (ack.length === KP_ACK_LEN ? u32(ack, 0) : undefined)

export const planKeypadPinChunks = (blob: Uint8Array, mtu: number) => planAllowlistChunks(blob, mtu, 5)

/** With this MTU the blob takes as few writes as it can. */
export const keypadPinsMtuWanted = (length: number) => Math.min(OTA_MAX_CHUNK, length + ALLOW_CHUNK_HDR) + 3

const u32 = (bytes: Uint8Array, at: number) =>
  new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength).getUint32(at)
