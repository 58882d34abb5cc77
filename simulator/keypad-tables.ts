/**
 * What server, hubs and keypads pass to one another about codes. The app carries it unread, but for the head of a
 * keypad's own table and the number of a log record, so the rest is the world's own affair.
 *
 * code          fingerprint of the digits (13) · id u32 · from, Unix seconds u32 · until u32; 0 for no limit
 * hub's table   version u32 · issued at, Unix seconds u32 · lock-outs that were ended u32 · count · codes
 * keypad's own  keypad id (8, ASCII) · version u32 · issued at u32 · hub id (8, ASCII) · count · codes · seal (64)
 * log record    0 · outcome · 0 (2) · number u32 · at, Unix seconds u32 · id of the code u32 · digits (8, ASCII) · 0 … · check (4)
 */
import { createHash } from 'node:crypto'
import { seal, u32 } from './tables.ts'

export interface Code {
  /** Hides the digits only until somebody tries them all. */
  print: string
  id: number
  /** Unix seconds; 0 for no limit. */
  from: number
  until: number
}

export interface KeypadTable {
  version: number
  /** Hub and keypad take their time from here. */
  issuedAt: number
  /** How often somebody has ended a lock-out: a higher number ends the present one. */
  releases: number
  codes: Code[]
}

export interface PinBlob extends Omit<KeypadTable, 'releases'> {
  keypadId: string
  hubId: string
}

const OUTCOMES = ['opened', 'wrong', 'inactive', 'locked'] as const
export type Outcome = (typeof OUTCOMES)[number]

export interface LogRecord {
  seq: number
  outcome: Outcome
  /** Unix seconds; 0 while the hub had no clock. */
  at: number
  /** 0 where no code fits. */
  code: number
  /** Only of wrong codes. */
  digits: string
}

const PRINT = 13
const CODE = PRINT + 12
const SEAL = 64
const RECORD = 128
const CHECK = 4

const sha = (...parts: (string | Uint8Array)[]) => {
  const hash = createHash('sha256')
  for (const part of parts) hash.update(part)
  return hash.digest()
}
const ascii = (text: string) => [...Buffer.from(text, 'ascii')]
const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)

export const keypadIdOf = (publicKey: Uint8Array) =>
  sha(publicKey).subarray(0, 4).toString('hex').toUpperCase()

export const printOf = (digits: string) => sha(digits).subarray(0, PRINT).toString('hex')

/** What a keypad makes of the code that is typed after "A", and how it acknowledges a table. */
export const proofOf = (code: string, publicKey: Uint8Array): Uint8Array => sha(code, publicKey)
export const ackOf = (version: number, publicKey: Uint8Array) =>
  Uint8Array.from([...u32(version), ...sha(String(version), publicKey), 0, 0, 0, 0])

const writeCodes = (codes: Code[]) => [
  codes.length,
  ...codes.flatMap(({ print, id, from, until }) => [
    ...Buffer.from(print, 'hex'),
    ...u32(id),
    ...u32(from),
    ...u32(until),
  ]),
]

/** None when the codes end earlier or later than their count says. */
function readCodes(bytes: Uint8Array): Code[] | undefined {
  if (bytes.length !== 1 + CODE * (bytes[0] ?? 0)) return undefined
  const view = viewOf(bytes)
  return Array.from({ length: bytes[0]! }, (_, i) => {
    const at = 1 + CODE * i
    return {
      print: Buffer.from(bytes.subarray(at, at + PRINT)).toString('hex'),
      id: view.getUint32(at + PRINT),
      from: view.getUint32(at + PRINT + 4),
      until: view.getUint32(at + PRINT + 8),
    }
  })
}

export const writeKeypadTable = ({ version, issuedAt, releases, codes }: KeypadTable) =>
  Uint8Array.from([...u32(version), ...u32(issuedAt), ...u32(releases), ...writeCodes(codes)])

export function readKeypadTable(bytes: Uint8Array): KeypadTable | undefined {
  const codes = readCodes(bytes.subarray(12))
  const [version, issuedAt, releases] = codes ? [0, 4, 8].map(at => viewOf(bytes).getUint32(at)) : []
  return codes && { version: version!, issuedAt: issuedAt!, releases: releases!, codes }
}

export function writePinBlob({ keypadId, version, issuedAt, hubId, codes }: PinBlob): Uint8Array {
  const head = [...ascii(keypadId), ...u32(version), ...u32(issuedAt), ...ascii(hubId)]
  const body = Uint8Array.from([...head, ...writeCodes(codes)])
  return Uint8Array.from([...body, ...seal(body)])
}

export function readPinBlob(bytes: Uint8Array): PinBlob | undefined {
  const body = bytes.subarray(0, -SEAL)
  const codes = readCodes(body.subarray(24))
  if (!codes || !seal(body).equals(bytes.subarray(-SEAL))) return undefined
  const text = (at: number) => Buffer.from(body.subarray(at, at + 8)).toString('ascii')
  const view = viewOf(body)
  return {
    keypadId: text(0),
    version: view.getUint32(8),
    issuedAt: view.getUint32(12),
    hubId: text(16),
    codes,
  }
}

export function writeLogRecord({ seq, outcome, at, code, digits }: LogRecord): Uint8Array {
  const record = new Uint8Array(RECORD)
  record.set([0, OUTCOMES.indexOf(outcome), 0, 0, ...u32(seq), ...u32(at), ...u32(code), ...ascii(digits)])
  record.set(sha(record.subarray(0, -CHECK)).subarray(0, CHECK), RECORD - CHECK)
  return record
}

/** None for a damaged one. */
export function readLogRecord(bytes: Uint8Array): LogRecord | undefined {
  const check = sha(bytes.subarray(0, -CHECK)).subarray(0, CHECK)
  if (bytes.length !== RECORD || !check.equals(bytes.subarray(-CHECK))) return undefined
  const view = viewOf(bytes)
  const digits = Buffer.from(bytes.subarray(16, 24)).toString('ascii').replaceAll('\0', '')
  return {
    seq: view.getUint32(4),
    outcome: OUTCOMES[bytes[1]!]!,
    at: view.getUint32(8),
    code: view.getUint32(12),
    digits,
  }
}
