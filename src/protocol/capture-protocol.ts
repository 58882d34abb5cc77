import { clamp } from '@/lib/clamp'
import { isRecord } from '@/lib/is-record'
import { parseRfCode, RF_MAX_T_US, RF_MIN_T_US } from './commands'
import { uuid } from './gatt'

/** The tool advertises its one service; the characteristics below belong to it. */
export const CAP_SVC_UUID = uuid('c101')
export const CAP_EVENT_UUID = uuid('c102')
export const CAP_STAT_UUID = uuid('c103')
export const CAP_CMD_UUID = uuid('c104')

/** Megahertz, as gate remotes name their band: 433.92 or 315. */
export type RadioBand = 433 | 315

/** What the radio capture tool tells. Codes are 6 upper-case hexadecimal digits, pulse widths microseconds. */
export type CaptureEvent =
  | { kind: 'code'; code: string; t: number; band: RadioBand; rssi: number; seq: number }
  /** It heard a remote whose code it can't copy: one that changes, or on the other band. */
  | { kind: 'non_ev1527'; band: RadioBand; rssi: number; edges: number }
  | { kind: 'sent'; code: string; t: number; band: RadioBand; frames: number }
  | {
      kind: 'status'
      ok: boolean
      ver: number
      band: RadioBand
      rssi: number
      /** The code that it heard last. */
      last?: string
      t: number
      name?: string
    }
  | { kind: 'err'; msg: string }

/** Reads one notification; nothing for what no tool would send. */
export function parseCapturePayload(text: string): CaptureEvent | undefined {
  const sent = parseObject(text)
  if (!sent) return undefined
  const t = Math.round(numberOr(sent.t, Number.NaN))
  const code = codeOf(sent.code)
  const band = String(sent.mhz).startsWith('315') ? 315 : 433
  switch (sent.e) {
    case 'code':
      if (!code || !isPulseWidth(t)) return undefined
      return { kind: 'code', code, t, band, rssi: rssiOr(sent, -100), seq: numberOr(sent.seq, 0) }
    case 'non_ev1527':
      return { kind: 'non_ev1527', band, rssi: rssiOr(sent, -100), edges: numberOr(sent.edges, 0) }
    case 'sent':
      if (!code || !Number.isFinite(t)) return undefined
      return { kind: 'sent', code, t, band, frames: numberOr(sent.frames, 0) }
    case 'status': {
      const last = codeOf(sent.last)
      return {
        kind: 'status',
        ok: sent.ok === true,
        ver: numberOr(sent.ver, 0),
        band,
        rssi: rssiOr(sent, -127),
        t: t || 0,
        ...(last && { last }),
        ...(typeof sent.name === 'string' && { name: sent.name }),
      }
    }
    case 'err':
      return { kind: 'err', msg: typeof sent.msg === 'string' ? sent.msg : 'unknown' }
    default:
      return undefined
  }
}

/** Has the tool send a code itself; nothing for a code that no remote sends. */
export function buildCaptureSendCmd(code: string, periodUs: number, repeats = 8): string | undefined {
  const digits = codeOf(code)
  const t = Math.round(periodUs)
  return digits && isPulseWidth(t) ? `send ${digits} ${t} ${clamp(Math.round(repeats), 4, 20)}` : undefined
}

function parseObject(text: string): Record<string, unknown> | undefined {
  try {
    const parsed: unknown = JSON.parse(text)
    return isRecord(parsed) ? parsed : undefined
  } catch {
    return undefined
  }
}

function codeOf(value: unknown): string | undefined {
  const code = typeof value === 'string' ? parseRfCode(value) : undefined
  return code?.toString(16).toUpperCase().padStart(6, '0')
}

const isPulseWidth = (t: number) => t >= RF_MIN_T_US && t <= RF_MAX_T_US
const numberOr = (value: unknown, fallback: number) => (typeof value === 'number' ? value : fallback)
const rssiOr = ({ rssi }: Record<string, unknown>, fallback: number) => Math.round(numberOr(rssi, fallback))
