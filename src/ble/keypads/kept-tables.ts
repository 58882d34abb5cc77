import type { KeypadTable } from '@/core/api/keypads'
import { isRecord } from '@/lib/is-record'
import { savedRecord } from '@/lib/saved-record'
import { secureStorage } from '@/platform'

interface KeptTable extends KeypadTable {
  /** When the phone asked for it, in the server's time. */
  at: number
}

/** By the hub's server id. */
export type KeptTables = Record<number, KeptTable>

/** Codes are secrets, so the phone encrypts them. */
const saved = savedRecord<KeptTables>(
  'zemi-keypad-tables',
  stored => (isRecord(stored) ? (stored as KeptTables) : undefined),
  secureStorage,
)

/** The tables that the phone has got for hubs before it comes to them. Never fails. */
export const keptKeypadTables = (): Promise<KeptTables> =>
  saved.read().then(
    tables => tables ?? {},
    () => ({}),
  )

export const keepKeypadTables = (tables: KeptTables) => void saved.write(tables).catch(() => {})

/** For a sign-out. */
export const forgetKeypadTables = () => void saved.clear().catch(() => {})
