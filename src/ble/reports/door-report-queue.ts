import { reportDoor } from '@/core/api/telemetry'
import { currentSession } from '@/core/session/auth-store'
import { DAY_MS } from '@/lib/time'
import { newEntryId } from './entry-ids'
import { flusher } from './flusher'
import { isSettled, type QueuedReport, reportQueue, signedInId } from './report-queue'
import { flushUnlockLog, hubsWithQueuedUnlocks } from './unlock-log-queue'

/** A door that moved while this phone was connected to its hub. */
interface DoorReportEntry extends QueuedReport {
  open: boolean
  observedAt: number
}

const queue = reportQueue<DoorReportEntry>('door_report_queue', {
  limit: 500,
  timeOf: ({ observedAt }) => observedAt,
  maxAgeMs: 90 * DAY_MS,
})

/** Ids of reports that go out by themselves, at once: a flush passes them over unless that has failed. */
const sentAtOnce = new Set<string>()

type DoorChange = Pick<DoorReportEntry, 'deviceId' | 'open' | 'observedAt'>

const send = ({ deviceId, open, observedAt }: DoorChange, queued?: true) =>
  reportDoor(deviceId, {
    open,
    read_age_ms: Math.max(0, Date.now() - observedAt),
    live_change: true,
    queued,
  })

/** Answers the HTTP status, 0 without an answer. A report that didn't get through is sent again later. */
export async function sendDoorChange(deviceId: number, open: boolean, observedAt: number): Promise<number> {
  const change = { deviceId, open, observedAt }
  const userId = signedInId()
  if (userId === null) return send(change)

  const session = currentSession()
  const id = await newEntryId(observedAt)
  sentAtOnce.add(id)
  await queue.add({ ...change, id, userId }).catch(() => {})
  const status = currentSession() === session ? await send(change) : 0
  if (isSettled(status, session)) await queue.remove(id)
  else sentAtOnce.delete(id)
  return status
}

/** The server first has to know who opened a door, or it takes the movement for a break-in. */
export const flushDoorReports = flusher(async () => {
  await flushUnlockLog()
  const held = await hubsWithQueuedUnlocks()
  await queue.deliver({
    ignoreBackoff: true,
    isHeld: ({ id, deviceId }) => sentAtOnce.has(id) || held.has(deviceId),
    send: report => send(report, true),
  })
})
