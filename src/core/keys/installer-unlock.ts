import { onlyDigits } from '@/lib/ascii-digits'
import { errorBodyOf, httpStatusOf, isNetworkError } from '@/lib/http-failure'
import { isRecord } from '@/lib/is-record'
import { savedRecord } from '@/lib/saved-record'
import { HOUR_MS } from '@/lib/time'
import { persistStorage } from '../session/sign-in-storage'

/** Lets an account change the radio codes of hubs for a while, after the installer's PIN. */
export interface InstallerToken {
  token: string
  /** Milliseconds since the epoch. */
  expiresAt: number
  accountId: number
}

export type InstallerUnlockError =
  | { kind: 'offline' | 'other' }
  | { kind: 'locked'; minutes: number }
  | { kind: 'wrong'; attemptsLeft: number }

export const PIN_LENGTH = 6
export const TOKEN_TTL_MS = 2 * HOUR_MS
export const TOKEN_MARGIN_MS = 30_000
/** Assumed when the server names no time. */
export const LOCKOUT_MINUTES = 15

export const normalizePin = (text: string | null | undefined) => onlyDigits(text).slice(0, PIN_LENGTH)

export function unlockFromResponse(
  answer: { token?: unknown; expires_in?: unknown } | null | undefined,
  accountId: number,
  now: number,
): InstallerToken | null {
  const token = answer?.token
  if (typeof token !== 'string' || !token) return null
  const life = (positive(answer?.expires_in) ?? Number.POSITIVE_INFINITY) * 1000
  return { token, expiresAt: now + Math.min(life, TOKEN_TTL_MS), accountId }
}

export function unlockFresh(record: InstallerToken | null | undefined, accountId: number, now: number) {
  return Boolean(record?.token) && record?.accountId === accountId && record.expiresAt - TOKEN_MARGIN_MS > now
}

export function classifyUnlockError(error: unknown): InstallerUnlockError {
  if (hasNoResponse(error)) return { kind: 'offline' }
  const body = bodyOf(error)
  const status = httpStatusOf(error)
  if (status === 429) {
    const seconds = positive(body.retry_after)
    return { kind: 'locked', minutes: seconds ? Math.ceil(seconds / 60) : LOCKOUT_MINUTES }
  }
  if (status === 403 && body.error === 'wrong_pin') {
    return { kind: 'wrong', attemptsLeft: positive(body.attempts_left) ?? 0 }
  }
  return { kind: 'other' }
}

export const hasNoResponse = isNetworkError

/** The server no longer takes the token: ask for the PIN again. */
export function isTokenRefusal(error: unknown): boolean {
  const { error: code } = bodyOf(error)
  return (
    httpStatusOf(error) === 403 && (code === 'installer_token_required' || code === 'installer_token_invalid')
  )
}

const stored = savedRecord('installer_unlock', readToken, persistStorage)
/** Undefined until the stored one is read. */
let held: InstallerToken | null | undefined

/** The one token that the phone keeps. What can't be stored or read counts as no token. */
export const installerUnlock = {
  async load(accountId: number, now = Date.now()): Promise<InstallerToken | null> {
    const saved = held === undefined ? await stored.read().catch(ignore) : null
    // It may have been cleared meanwhile.
    if (held === undefined) held = saved ?? null
    if (held && unlockFresh(held, accountId, now)) return held
    if (held) await installerUnlock.clear()
    return null
  },
  async save(record: InstallerToken): Promise<void> {
    held = record
    await stored.write(record).catch(ignore)
  },
  async clear(): Promise<void> {
    held = null
    await stored.clear().catch(ignore)
  },
}

function readToken(saved: unknown): InstallerToken | undefined {
  if (!isRecord(saved)) return undefined
  const { token, expiresAt, accountId } = saved
  const isWhole = typeof token === 'string' && typeof expiresAt === 'number' && typeof accountId === 'number'
  return isWhole ? { token, expiresAt, accountId } : undefined
}

const ignore = () => undefined

const positive = (value: unknown) => (typeof value === 'number' && value > 0 ? value : undefined)

function bodyOf(error: unknown): Record<string, unknown> {
  const body = errorBodyOf(error)
  return isRecord(body) ? body : {}
}
