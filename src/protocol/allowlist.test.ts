import { expect, test } from 'vitest'
import { bytesToBase64, hexToBytes } from '@/lib/bytes'
import {
  type Allowlist,
  hoursWriteDue,
  planAllowlistChunks,
  removalOnlyFrom,
  scopedBlobContainsKey,
  scopedEntries,
  shouldCarryAllowlist,
  shouldReplaceCachedAllowlist,
} from './lock-protocol'

const A = 'a'.repeat(32)
const B = 'b'.repeat(32)

/** A scoped list: 12 header bytes, the number of entries, key ids with their scopes, 64 trailer bytes. */
function scoped(entries: Record<string, number>, count = Object.keys(entries).length) {
  const rows = Object.entries(entries).map(([key, scope]) => key + scope.toString(16).padStart(2, '0'))
  return hexToBytes('00'.repeat(12) + count.toString(16).padStart(4, '0') + rows.join('') + '00'.repeat(64))
}
const list = (version: number, entries?: Record<string, number>): Allowlist => ({
  version,
  blob: new Uint8Array(),
  blobV3: entries && scoped(entries),
})

const u16 = (chunk: Uint8Array, at: number) => (chunk[at] ?? 0) * 256 + (chunk[at + 1] ?? 0)

test.each([
  { bytes: 1000, mtu: 185, offsets: [0, 177, 354, 531, 708, 885] },
  { bytes: 508, mtu: 517, offsets: [0, 507] },
  { bytes: 16, mtu: 23, offsets: [0, 15] },
  { bytes: 2, mtu: 8, offsets: [0, 1] },
  { bytes: 0, mtu: 185, offsets: [] },
])('$bytes bytes at MTU $mtu', ({ bytes, mtu, offsets }) => {
  const table = Uint8Array.from({ length: bytes }, (_, i) => i)
  const chunks = planAllowlistChunks(table, mtu, 3)
  expect(chunks.map(chunk => u16(chunk, 1))).toEqual(offsets)
  expect(chunks.every(chunk => chunk[0] === 3 && u16(chunk, 3) === bytes)).toBe(true)
  expect(chunks.flatMap(chunk => [...chunk.subarray(5)])).toEqual([...table])
})

test('a scoped list is read only when its length fits its count', () => {
  expect(scopedEntries(scoped({ [A]: 3, [B]: 0 }))).toEqual(
    new Map([
      [A, 3],
      [B, 0],
    ]),
  )
  expect(scopedEntries(scoped({ [A]: 3 }, 0))).toBeUndefined()
  expect(scopedEntries(scoped({}).subarray(1))).toBeUndefined()
})

test.each([
  [A.toUpperCase(), true],
  [A.slice(1), false],
  [B, false],
])('the list lets key %s in: %s', (key, allowed) => {
  expect(scopedBlobContainsKey(bytesToBase64(scoped({ [A]: 1, [B]: 0 })), key)).toBe(allowed)
})

test.each([
  ['a key went', list(8, { [A]: 3 }), 7],
  ['a scope went', list(8, { [A]: 1, [B]: 1 }), 7],
  ['a scope came', list(8, { [A]: 7 }), undefined],
  ['a key came', list(8, { [A]: 3, ['c'.repeat(32)]: 1 }), undefined],
  ['the same version', list(7, { [A]: 3 }), undefined],
  ['no scoped list', list(8), undefined],
])('whether a fresh list only takes access away, when %s', (_, fresh, from) => {
  expect(removalOnlyFrom(list(7, { [A]: 3, [B]: 1 }), fresh)).toBe(from)
})

test('a fresh list replaces the cached one when it is newer, richer or brings newer hours', () => {
  const hours = (version: number) => ({ version, blob: new Uint8Array(), issuedAt: 0 })
  expect(shouldReplaceCachedAllowlist(undefined, list(1))).toBe(true)
  expect(shouldReplaceCachedAllowlist(list(5), list(5, {}))).toBe(true)
  expect(shouldReplaceCachedAllowlist(list(5, {}), list(5))).toBe(false)
  expect(shouldReplaceCachedAllowlist(list(5), list(4, {}))).toBe(false)
  expect(shouldReplaceCachedAllowlist(list(5), { ...list(5), hours: hours(1) })).toBe(true)
  expect(shouldReplaceCachedAllowlist({ ...list(5), hours: hours(1) }, list(5))).toBe(false)
})

test.each([
  ['a hub that told no version', 5, undefined, 20, 3, true],
  ['an older list on the hub', 5, 4, 20, 3, true],
  ['the same list in the old format', 5, 5, 20, 2, true],
  ['the same list in the old format on old firmware', 5, 5, 19, 2, false],
  ['the same list', 5, 5, 20, 3, false],
  ['a newer list on the hub', 5, 6, 20, 2, false],
])('an unlock carries the list to %s', (_, version, hubVersion, firmware, format, carries) => {
  expect(shouldCarryAllowlist(version, true, hubVersion, firmware, format)).toBe(carries)
})

test.each([
  ['firmware without hours', 36, undefined, 0, false],
  ['a hub that told no hours', 37, undefined, 99, true],
  ['an older table', 37, { version: 3, clockSet: true }, 99, true],
  ['the same table', 37, { version: 4, clockSet: true }, 0, false],
  ['an unset clock and a fresh table', 37, { version: 4, clockSet: false }, 9, true],
  ['an unset clock and an old table', 37, { version: 3, clockSet: false }, 11, false],
  ['an unset clock, by a phone that is an hour behind', 37, { version: 4, clockSet: false }, -60, true],
  ['an unset clock, by a phone that has lost its date', 37, { version: 4, clockSet: false }, -9999, false],
])('hours are written for %s', (_, firmware, hub, ageMinutes, due) => {
  const table = { version: 4, blob: new Uint8Array(), issuedAt: 1_700_000_000 }
  expect(hoursWriteDue(firmware, table, hub, (table.issuedAt + ageMinutes * 60) * 1000)).toBe(due)
})
