/** What a hub answers to a command. */
export const VERDICT = {
  accepted: 1,
  unknownKey: 2,
  malformed: 3,
  staleNonce: 4,
  badSignature: 5,
  notAllowed: 6,
  busy: 8,
  outsideHours: 12,
  noClock: 13,
  sensorSearching: 16,
  radioRestarts: 17,
  releasePending: 18,
}

const KEY_LENGTH = 65
const SIGNATURE_LENGTH = 64

export interface SignedCommand {
  publicKey: Uint8Array
  signature: Uint8Array
  command: Uint8Array
}

export function readPayload(payload: Uint8Array): SignedCommand | undefined {
  const commandAt = KEY_LENGTH + SIGNATURE_LENGTH
  if (payload.length < commandAt || payload[0] !== 4) return undefined
  return {
    publicKey: payload.slice(0, KEY_LENGTH),
    signature: payload.slice(KEY_LENGTH, commandAt),
    command: payload.slice(commandAt),
  }
}

/** Byte 3 of a plain command: the client understands the verdict "busy", and no other flag is in use. */
const KNOWS_BUSY = 0x80

/** The six bytes with which most commands begin. */
export const isPlain = (bytes: Uint8Array) => bytes.length >= 6 && bytes[3] === KNOWS_BUSY

/** Without a command a payload opens the door, as on a legacy hub. */
export const OPEN_DOOR = Uint8Array.of(0, 0, 0, KNOWS_BUSY, 0, 0)

export const text = (bytes: Uint8Array) => new TextDecoder().decode(bytes)
export const code24 = (bytes: Uint8Array) => (bytes[4]! << 16) | (bytes[5]! << 8) | bytes[6]!
