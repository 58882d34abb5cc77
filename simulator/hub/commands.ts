import { type Ability, can } from './firmware.ts'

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
  releasePending: 18,
}

/** Byte 3 of a plain command: the client understands the verdict "busy", and no other flag is in use. */
const KNOWS_BUSY = 0x80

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

const RELAYS = [0, 10, 11]
const LONGEST_NETWORK = 32
const LONGEST_WIFI_PASSWORD = 63
const LONGEST_BROKER_PASSWORD = 64
const within = (value: number, low: number, high: number) => Math.min(Math.max(value, low), high)

const NEEDS: Record<number, Ability | undefined> = {
  8: 'network',
  9: 'network',
  10: 'auxiliary relay',
  11: 'select strobe',
  12: 'car radio',
  17: 'radio buttons',
}

/** Commands that move an output: relays, remote buttons and the car's radio. */
export interface OutputCommand {
  kind: 'output'
  opcode: number
  pulses: { ms: number; after: number }[]
  /** For so long the hub takes no other output command. */
  busyMs: number
  radioCode?: number
}

export type Command =
  | OutputCommand
  | { kind: 'pair sensor' | 'release sensor'; opcode: number }
  | { kind: 'wifi'; opcode: number; network: string; password: string }
  | { kind: 'broker'; opcode: number; password: string }
  | { kind: 'radio button'; opcode: number; button: number; code: number }

const text = (bytes: Uint8Array) => new TextDecoder().decode(bytes)

/** None for a command that this firmware doesn't know or that is not well formed. */
export function readCommand(bytes: Uint8Array, firmware: number): Command | undefined {
  // A payload without a command opens the door, as on a legacy hub.
  if (bytes.length === 0) return readOutput(new Uint8Array(6))
  if (bytes.length < 6 || !can(firmware, 'verdicts')) return undefined
  const opcode = bytes[0]!
  const needed = NEEDS[opcode]
  if (needed && !can(firmware, needed)) return undefined
  if (opcode === 12) return bytes.length === 9 ? readRadio(bytes) : undefined
  if (opcode === 17) return bytes.length === 9 ? readRadioButton(bytes) : undefined

  if (bytes[3] !== KNOWS_BUSY) return undefined
  if (opcode <= 4 || opcode === 10 || opcode === 11) {
    const isBurst = bytes.length === 9 && can(firmware, 'bursts')
    return bytes.length === 6 || isBurst ? readOutput(bytes) : undefined
  }
  if (opcode === 5 && bytes.length === 6) return { kind: 'pair sensor', opcode }
  if (opcode === 6 && bytes.length === 6) return { kind: 'release sensor', opcode }
  if (opcode === 8) return readWifi(bytes)
  if (opcode === 9 && bytes.length <= 6 + LONGEST_BROKER_PASSWORD)
    return { kind: 'broker', opcode, password: text(bytes.subarray(6)) }
  return undefined
}

function readWifi(bytes: Uint8Array): Command | undefined {
  if (bytes.length === 6) return { kind: 'wifi', opcode: 8, network: '', password: '' }
  const passwordAt = 7 + bytes[6]!
  const passwordLength = bytes.length - passwordAt
  if (bytes[6]! > LONGEST_NETWORK || passwordLength < 0 || passwordLength > LONGEST_WIFI_PASSWORD)
    return undefined
  const network = text(bytes.subarray(7, passwordAt))
  return { kind: 'wifi', opcode: 8, network, password: text(bytes.subarray(passwordAt)) }
}

function readOutput(bytes: Uint8Array): OutputCommand {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const opcode = bytes[0]!
  const isRelay = RELAYS.includes(opcode)
  const asked = view.getUint16(1)
  const ms = asked === 0 ? (isRelay ? 1000 : 500) : within(asked, isRelay ? 100 : 300, 15_000)
  const isBurst = bytes.length === 9
  const count = isBurst ? within(bytes[6]!, 1, 10) : 1
  const gap = isBurst ? within(view.getUint16(7) || 500, 50, 5000) : 500
  const length = count * ms + (count - 1) * gap + (opcode === 11 ? 200 : 100)
  return {
    kind: 'output',
    opcode,
    pulses: Array.from({ length: count }, (_, i) => ({ ms, after: i * (ms + gap) })),
    busyMs: isRelay ? length : Math.max(2000, length),
  }
}

const code24 = (bytes: Uint8Array) => (bytes[4]! << 16) | (bytes[5]! << 8) | bytes[6]!

function readRadio(bytes: Uint8Array): OutputCommand {
  const period = (bytes[1]! << 8) | bytes[2]! || 350
  const ms = Math.round(((bytes[3] || 10) * 128 * period) / 1000)
  return {
    kind: 'output',
    opcode: 12,
    pulses: [{ ms, after: 0 }],
    busyMs: ms + 300,
    radioCode: code24(bytes),
  }
}

function readRadioButton(bytes: Uint8Array): Command | undefined {
  const [, button = 0] = bytes
  const period = (bytes[2]! << 8) | bytes[3]!
  const code = code24(bytes)
  const isValid = code === 0 ? period === 0 : period >= 150 && period <= 800
  if (button < 1 || button > 4 || !isValid) return undefined
  return { kind: 'radio button', opcode: 17, button, code }
}
