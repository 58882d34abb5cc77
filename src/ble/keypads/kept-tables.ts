import { type KeypadTable, keypadsAPI } from '@/core/api/keypads'
import { currentSession } from '@/core/session/auth-store'
import { serverNowMs } from '@/core/session/server-clock'
import { isRecord } from '@/lib/is-record'
import { savedRecord } from '@/lib/saved-record'
import { singleFlight } from '@/lib/single-flight'
import { secureStorage } from '@/platform'

interface KeptTable extends KeypadTable {
  /** When the server issued it, in its time. */
  at: number
}

/** By the hub's server id. Codes are secrets, so the phone encrypts them. */
const saved = savedRecord<Record<string, KeptTable>>(
  'zemi-keypad-tables',
  stored => (isRecord(stored) ? (stored as Record<string, KeptTable>) : undefined),
  secureStorage,
)

/** The newest table that the phone has got for a hub. Never fails. */
export const keptKeypadTable = (deviceId: number): Promise<KeptTable | undefined> =>
  saved.read().then(
    tables => tables?.[deviceId],
    () => undefined,
  )

/** Asks the server for a hub's table, and keeps it. Callers share one request. */
export const fetchKeypadTable = singleFlight(async (deviceId: number): Promise<KeypadTable> => {
  const session = currentSession()
  const table = await keypadsAPI.table(deviceId)
  if (session === currentSession())
    saved.update(tables => ({ ...tables, [deviceId]: { ...table, at: serverNowMs() } })).catch(() => {})
  return table
})

/** For a sign-out. */
export function forgetKeypadTables(): void {
  fetchKeypadTable.forget()
  saved.clear().catch(() => {})
}
