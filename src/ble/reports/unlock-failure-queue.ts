import { unlockingAPI } from '@/core/api/unlocking'
import type { VerdictCode } from '@/protocol/verdicts'
import type { BlePhase } from '../connect/connections'
import type { BleIssue, Delivery } from '../radio/proximity-error'
import { newEntryId } from './entry-ids'
import { flusher } from './flusher'
import {
  type QueuedReport,
  reportQueue,
  signedInId,
  statusOf,
  toldTime,
  UNSENDABLE_MAX_AGE_MS,
} from './report-queue'

/** A door that somebody wanted to open and that stayed shut, as far as the phone knows. */
export interface UnlockFailureReport {
  deviceId: number
  reason: string
  /** "none" when there was no way to the hub at all. */
  method: 'ble' | 'none'
  garage?: boolean
  endpointId?: number
  lock?: boolean
  /** How long the attempt took until it failed. */
  durationMs?: number
  rssi?: number
  /** How far the attempt had come. */
  stage?: BlePhase
  delivery?: Delivery
  issue?: BleIssue
  error?: string
  /** The hub's last verdict. */
  result?: VerdictCode
}

interface FailureEntry extends UnlockFailureReport, QueuedReport {
  at: number
}

const MAX_ERROR_LENGTH = 200
const RSSI_LIFE_MS = 30_000

const queue = reportQueue<FailureEntry>('unlock_failure_log_queue', {
  limit: 200,
  timeOf: ({ at }) => at,
  maxAgeMs: UNSENDABLE_MAX_AGE_MS,
})

/** Never fails. */
export async function recordUnlockFailure(
  report: UnlockFailureReport,
  userId = signedInId(),
  at = Date.now(),
): Promise<void> {
  const error = report.error?.slice(0, MAX_ERROR_LENGTH)
  const id = await newEntryId(at)
  await queue.add({ ...report, error, id, at, userId }).catch(() => {})
  void flushUnlockFailures()
}

export const flushUnlockFailures = flusher(({ ignoreBackoff }) =>
  queue.deliver({ ignoreBackoff, send: sendFailure }),
)

const sendFailure = (entry: FailureEntry) =>
  statusOf(
    unlockingAPI.logUnlockFailure(entry.deviceId, {
      reason: entry.reason,
      method: entry.method,
      at: new Date(toldTime(entry.at)).toISOString(),
      client_event_id: entry.id,
      target: entry.garage ? 'garage' : undefined,
      endpoint: entry.endpointId,
      lock: entry.lock || undefined,
      stage: entry.stage,
      delivery: entry.delivery,
      issue: entry.issue,
      error: entry.error || undefined,
      result: entry.result,
      duration_ms: rounded(entry.durationMs),
      rssi: rounded(entry.rssi),
    }),
  )

const rounded = (value: number | undefined) => (value === undefined ? undefined : Math.round(value))

/** How strongly the phone heard the hub; nothing when that is too long ago to say anything. */
export const freshRssi = (sample: { rssi: number; at: number } | undefined, now = Date.now()) =>
  sample && now - sample.at <= RSSI_LIFE_MS ? sample.rssi : undefined
