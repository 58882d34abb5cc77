/*
 * Checks how tables reach a hub: whole ones through takeTable, judged by version, rights and hours
 * table, and chunks that a TableInbox joins. The first test keeps one hub throughout, so each
 * expectation builds on the tables taken before it.
 */
import { expect, test } from 'vitest'
import { writeHoursTable, writeKeyList } from '../tables'
import { Hub } from './index'
import { TableInbox } from './tables'

const A = 'a'.repeat(32)
const B = 'b'.repeat(32)

const list = (version: number, keys: Record<string, number>, hoursRequired = 0) =>
  writeKeyList({ version, keys: new Map(Object.entries(keys)), hoursRequired }, 3)
const hours = (version: number) =>
  writeHoursTable({ version, issuedAt: Math.floor(Date.now() / 1000), entries: [] })

function chunk(tag: number, table: Uint8Array, from: number, to = table.length) {
  const header = [tag, from >> 8, from & 255, table.length >> 8, table.length & 255]
  return Uint8Array.from([...header, ...table.subarray(from, to)])
}

test('a hub keeps the newer list, and takes one that adds rights only after its hours table', () => {
  const hub = new Hub({ firmware: 38 })
  const take = (kind: 3 | 'hours', bytes: Uint8Array) => {
    hub.takeTable({ kind, bytes })
    return [hub.list.version, hub.hours.version]
  }
  expect(take(3, list(7, { [A]: 3, [B]: 1 }))).toEqual([7, 0])
  expect(take(3, list(6, { [A]: 7 }))).toEqual([7, 0])
  // A would go from 3 to 7. The right 4 is new, so the list is refused while the hub's hours
  // version, 0, is below 4.
  expect(take(3, list(8, { [A]: 7 }, 4))).toEqual([7, 0])
  // This gives A less than the 3 it had, so the missing hours table doesn't matter.
  expect(take(3, list(8, { [A]: 1 }, 4))).toEqual([8, 0])
  expect(take('hours', hours(4))).toEqual([8, 4])
  expect(take(3, list(9, { [A]: 7 }, 4))).toEqual([9, 4])
  expect(hub.refusedTables).toEqual(['list 6 after 7', 'list without hours table 4'])
})

test('chunks make a table only in order, and a new start begins it again', () => {
  const table = list(1, { [A]: 1 })
  const inbox = new TableInbox()
  expect(inbox.write(chunk(3, table, 0, 50))).toBeUndefined()
  expect(() => inbox.write(chunk(3, table, 60))).toThrow()
  // The offset 50 fits here; the other tag alone makes it fail.
  expect(() => inbox.write(chunk(2, table, 50))).toThrow()
  // It ends at 40 instead of 50, so the next chunk fits only if the first 50 bytes are forgotten.
  expect(inbox.write(chunk(3, table, 0, 40))).toBeUndefined()
  expect(inbox.write(chunk(3, table, 40))).toEqual({ kind: 3, bytes: table })
})
