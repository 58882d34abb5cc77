import { expect, test } from 'vitest'
import {
  type HoursTable,
  type KeyList,
  readHoursTable,
  readKeyList,
  withinHours,
  writeHoursTable,
  writeKeyList,
} from './tables.ts'

const owner = '00112233445566778899aabbccddeeff'
const guest = 'ffeeddccbbaa99887766554433221100'
const list: KeyList = {
  version: 70_000,
  keys: new Map([
    [owner, 7],
    [guest, 2],
  ]),
  hoursRequired: 3,
}

test('a scoped list has its entries where the app looks for them', () => {
  const bytes = writeKeyList(list, 3)
  expect(bytes).toHaveLength(14 + 17 * 2 + 64)
  expect([...bytes.subarray(12, 14)]).toEqual([0, 2])
  expect(Buffer.from(bytes.subarray(14 + 17, 14 + 34)).toString('hex')).toBe(`${guest}02`)
})

test('hubs read what the server wrote, and refuse a damaged table', () => {
  expect(readKeyList(writeKeyList(list, 3), 3)).toEqual(list)
  expect(readKeyList(writeKeyList(list, 2), 2)).toEqual({ ...list, hoursRequired: 0 })
  // Nobody who may only use the garage gets onto a list whose hubs know only the main door.
  expect([...readKeyList(writeKeyList(list, 1), 1)!.keys.keys()]).toEqual([owner])

  const changed = writeKeyList(list, 3)
  changed[14 + 16 + 17] = 7
  expect(readKeyList(changed, 3)).toBeUndefined()

  const hours: HoursTable = {
    version: 4,
    issuedAt: 1_900_000_000,
    entries: [{ keyId: guest, opcode: 1, ranges: [{ days: 31, start: 540, end: 1020 }] }],
  }
  const table = writeHoursTable(hours)
  expect(readHoursTable(table)).toEqual(hours)
  expect(readHoursTable(table.subarray(0, -1))).toBeUndefined()
})

// Tehran is 3:30 ahead; 2026-01-02 is a Friday (day 6), 2026-01-03 a Saturday (day 0).
test.each([
  { at: '2026-01-02T05:29Z', range: { days: 64, start: 540, end: 1020 }, within: false },
  { at: '2026-01-02T05:30Z', range: { days: 64, start: 540, end: 1020 }, within: true },
  { at: '2026-01-02T20:29Z', range: { days: 64, start: 0, end: 1439 }, within: true },
  { at: '2026-01-02T20:30Z', range: { days: 64, start: 0, end: 1439 }, within: false },
  { at: '2026-01-02T20:30Z', range: { days: 64, start: 1380, end: 420 }, within: true },
  { at: '2026-01-03T20:00Z', range: { days: 64, start: 1380, end: 420 }, within: false },
])('$at in $range: $within', ({ at, range, within }) => {
  expect(withinHours([range], Date.parse(at))).toBe(within)
})
