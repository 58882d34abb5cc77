import type { Server } from './index.ts'

/** The tables that hubs and keypads enforce are made from other records; this is what they last were. */
export const records = () => ({ tables: new Map<string, { version: number; content: string }>() })

/** Another content gets the next version. */
export function versionOf({ records }: Server, table: string, made: unknown) {
  const content = JSON.stringify(made)
  const last = records.tables.get(table)
  if (last?.content === content) return last.version
  const version = (last?.version ?? 0) + 1
  records.tables.set(table, { version, content })
  return version
}

/** Anybody can make up a number. After a very high one, none would be left for the hub's next tables. */
const HIGHEST_HELD = 1_000_000

/** A hub takes newer tables only: it may come with those of its last owner. */
export function numberOn({ records }: Server, table: string, held: number) {
  if (held > (records.tables.get(table)?.version ?? 0) && held <= HIGHEST_HELD)
    records.tables.set(table, { version: held, content: '' })
}
