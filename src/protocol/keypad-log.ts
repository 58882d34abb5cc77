import type { LockKeypadStatus } from './info-text'

// A hub numbers what happens at its keypads; the newest number stands in its info text.

/** Whether the hub lacks the server's keypad table. It takes its time from the table, too. */
export const isTableDue = ({ tableVersion, clockSet }: LockKeypadStatus, version: number) =>
  tableVersion < version || !clockSet

/** The number from which to read; undefined when nothing is new. A log that ends before the cursor began anew. */
export function logReadFrom(head: number, cursor: number): number | undefined {
  if (head === 0 || head === cursor) return undefined
  return head > cursor ? cursor + 1 : 0
}

/** How far the log has been read; undefined when no further than before. `last` is the newest record that was read. */
export const nextLogCursor = (head: number, last: number | undefined, isComplete: boolean) =>
  isComplete ? Math.max(head, last ?? 0) : last

export const recordSeq = (record: Uint8Array) =>
  new DataView(record.buffer, record.byteOffset, record.byteLength).getUint32(4)
