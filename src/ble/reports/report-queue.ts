import { currentSession, useAuthStore } from '@/core/session/auth-store'
import { inServerTime } from '@/core/session/server-clock'
import { httpStatusOf } from '@/lib/http-failure'
import { isRecord } from '@/lib/is-record'
import { savedRecord } from '@/lib/saved-record'
import { DAY_MS, isStillAhead } from '@/lib/time'

/** Something that only this phone knows of and that the server has to hear. */
export interface QueuedReport {
  /** The same event keeps its id, so that the server can accept it once. */
  id: string
  deviceId: number
  /** Who may send it; null for whoever is signed in. */
  userId: number | null
  /** Failed sends so far. */
  tries?: number
  nextAt?: number
}

export interface DeliveryOptions<Report> {
  /** Also reports whose last try has only just failed. */
  ignoreBackoff?: boolean
  /** Answers true for a report that has to wait for something else. */
  isHeld?(report: Report): boolean
  /** Answers the HTTP status; 0 without an answer. */
  send(report: Report): Promise<number>
  /** Gets the report as it was when the server had taken it and it left the queue. */
  onTaken?(report: Report): Promise<unknown>
}

interface QueueOptions<Report> {
  /** The oldest go when there are more. */
  limit: number
  /** When it happened. */
  timeOf(report: Report): number
  /** Nobody needs to hear of it after so long, whoever is signed in. */
  maxAgeMs?: number
}

/** For so long a report waits for its account to sign in again, or a native unlock for its hub to be known. */
export const UNSENDABLE_MAX_AGE_MS = 30 * DAY_MS

const MAX_BACKOFF_MS = 60_000
const backoffMs = (tries: number) => Math.min(2000 * 2 ** (tries - 1), MAX_BACKOFF_MS)

const isBackingOff = ({ nextAt = 0 }: QueuedReport) => isStillAhead(nextAt, Date.now(), MAX_BACKOFF_MS)

export const signedInId = () => useAuthStore.getState().user?.id ?? null

/** A time of the phone's, as the server counts it. Nothing has happened later than now. */
export const toldTime = (time: number) => inServerTime(Math.min(time, Date.now()))

/** 0 without an answer. */
export const statusOf = (request: Promise<{ status: number }>): Promise<number> =>
  request.then(
    ({ status }) => status,
    error => httpStatusOf(error) ?? 0,
  )

const isTaken = (status: number) => status >= 200 && status < 300
/** The server will never take it. */
const isPermanentRejection = (status: number) => [400, 403, 404, 410].includes(status)

/** Whether a report that went out in this session is done with. */
export const isSettled = (status: number, session: number) =>
  // After a change of accounts the refusal may have met somebody else.
  isTaken(status) || (isPermanentRejection(status) && currentSession() === session)

/** Reports that wait on the phone, in the order in which they came, also while the app is closed. */
export function reportQueue<Report extends QueuedReport>(
  key: string,
  { limit, timeOf, maxAgeMs = Number.POSITIVE_INFINITY }: QueueOptions<Report>,
) {
  const saved = savedRecord(key, parse)

  /** Older apps kept a bare list, and left out what had only one meaning then. */
  function parse(stored: unknown): { entries: Report[] } {
    const list = isRecord(stored) ? stored.entries : stored
    const entries = (Array.isArray(list) ? list : [])
      .filter(entry => isRecord(entry) && Number.isFinite(timeOf(entry as unknown as Report)))
      .map(entry => ({ id: `${entry.deviceId}-${timeOf(entry)}`, userId: signedInId(), ...entry }))
    return { entries }
  }

  const all = async () => (await saved.read())?.entries ?? []

  const edit = (change: (reports: Report[]) => Report[]) =>
    saved.update((stored = { entries: [] }) => {
      const entries = change(stored.entries)
      return entries === stored.entries ? stored : { entries: entries.slice(-limit) }
    })

  /** Rejects when the phone can't keep them. One that is queued already stays as it is. */
  const add = (...reports: Report[]) =>
    edit(queued => [...queued, ...reports.filter(({ id }) => !queued.some(entry => entry.id === id))])

  /** Answers the report as it is then; undefined when it isn't queued any more. */
  async function change(id: string, update: (report: Report) => Report | undefined) {
    let found: Report | undefined
    // What can't be written now is sent once more, and the server knows it by its id.
    await edit(queued => {
      found = queued.find(report => report.id === id)
      return found ? queued.flatMap(report => (report === found ? (update(report) ?? []) : report)) : queued
    }).catch(() => {})
    return found
  }
  const remove = (id: string) => change(id, () => undefined)

  /** Sends what can be sent, oldest first, until one fails. */
  async function deliver({ ignoreBackoff, isHeld, send, onTaken }: DeliveryOptions<Report>): Promise<void> {
    const reports = await all()
    const session = currentSession()
    const userId = signedInId()
    if (userId === null) return
    for (const report of reports) {
      const isOurs = (report.userId ?? userId) === userId
      const age = Date.now() - timeOf(report)
      if (age > maxAgeMs || (!isOurs && age > UNSENDABLE_MAX_AGE_MS)) {
        await remove(report.id)
        continue
      }
      if (!isOurs || isHeld?.(report) || (!ignoreBackoff && isBackingOff(report))) continue
      // A request goes out under whoever is signed in at that moment.
      if (currentSession() !== session) return
      const status = await send(report)
      if (!isSettled(status, session)) {
        const tries = (report.tries ?? 0) + 1
        await change(report.id, queued => ({ ...queued, tries, nextAt: Date.now() + backoffMs(tries) }))
        return
      }
      const last = await remove(report.id)
      if (last && isTaken(status) && currentSession() === session) await onTaken?.(last)
    }
  }

  return { all, add, change, remove, deliver }
}
