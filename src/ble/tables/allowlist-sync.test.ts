import { beforeEach, expect, test, vi } from 'vitest'
import type { Allowlist } from '@/protocol/lock-protocol'
import { phone } from '../../../simulator/phone/device'
import { type ListFormat, writeHoursTable, writeKeyList } from '../../../simulator/tables'
import { newWorld, START, type World } from '../../../simulator/test-world'

let world: World

beforeEach(() => {
  world = newWorld()
})

async function startApp() {
  vi.resetModules()
  return import('../ble-link')
}

/** The legacy form still fits into one write; the others take two. */
const keys = new Map(Array.from({ length: 30 }, (_, i) => [String(i).padStart(32, '0'), 1]))

/** The list as the server gives it, with an hours table that is a few minutes old. */
function listOf(version: number, { hours = 0, minutesOld = 0, ...rest }: ListOptions = {}): Allowlist {
  const blob = (format: ListFormat) => writeKeyList({ version, keys, hoursRequired: hours }, format)
  const issuedAt = START / 1000 - minutesOld * 60
  const table = { version: hours, issuedAt, blob: writeHoursTable({ version: hours, issuedAt, entries: [] }) }
  return {
    version,
    blob: blob(1),
    blobV2: blob(2),
    blobV3: blob(3),
    hoursRequired: hours,
    hours: hours ? table : undefined,
    ...rest,
  }
}
type ListOptions = Partial<Omit<Allowlist, 'hours'>> & { hours?: number; minutesOld?: number }

/** What the hub holds besides a list of version 6. */
interface Before {
  format?: ListFormat
  /** Version of its hours table; with one its clock is set. */
  hours?: number
}

test.each<[string, firmware: number, Before, pushed: Allowlist, after: [number, number], answer: boolean]>([
  ['the oldest hub takes the whole list', 0, {}, listOf(7), [7, 0], true],
  ['a later one takes it in pieces', 12, {}, listOf(7), [7, 0], true],
  ['or whole, where the server has no other', 12, {}, listOf(7, { blobV2: undefined }), [7, 0], true],
  ['a newer one takes scopes', 21, {}, listOf(7), [7, 0], true],
  ['and nothing else', 21, {}, listOf(7, { blobV3: undefined }), [6, 0], false],
  ['the same list is not written', 21, {}, listOf(6), [6, 0], false],
  ['unless it lacked the scopes', 21, { format: 2 }, listOf(6), [6, 0], true],
  ['an older list is not written', 21, {}, listOf(5), [6, 0], false],
  ['the hours table goes first', 38, { hours: 3 }, listOf(7, { hours: 4 }), [7, 4], true],
  ['also when the list is the same', 38, { hours: 3 }, listOf(6, { hours: 4 }), [6, 4], false],
  ['a hub without a clock takes a fresh table', 38, {}, listOf(7, { hours: 4, minutesOld: 9 }), [7, 4], true],
  ['no older one, and so no list', 38, {}, listOf(7, { hours: 4, minutesOld: 11 }), [6, 0], false],
  [
    'unless the list only takes access away',
    38,
    {},
    listOf(7, { hours: 4, minutesOld: 11, removesOnlyFrom: 6 }),
    [7, 0],
    true,
  ],
  ['its hours were never asked for', 38, { hours: 4 }, listOf(7, { hoursUnasked: true }), [6, 4], false],
  ['an old hub has none', 21, {}, listOf(7, { hoursUnasked: true }), [7, 0], true],
  ['a table is missing', 38, { hours: 4 }, listOf(7, { hoursRequired: 5 }), [6, 4], false],
])('%s (firmware %i)', async (_, firmware, before, pushed, after, answer) => {
  const app = await startApp()
  const hub = world.addHub({ firmware })
  hub.list = { ...hub.list, keys, version: 6, format: before.format ?? hub.list.format }
  hub.hours.version = before.hours ?? 0
  hub.clockOffset = before.hours ? 0 : null

  expect(await app.syncAllowlist(hub.id, pushed)).toBe(answer)
  expect([hub.list.version, hub.hours.version]).toEqual(after)
  expect(hub.list.keys).toEqual(keys)
})

test.each([
  [5, 3, true],
  [6, 3, true],
  [6, 2, false],
] as const)(
  'a hub with list 6 that gets list %i in form %i counts as up to date: %s',
  async (version, format, isCurrent) => {
    const app = await startApp()
    const hub = world.addHub()
    hub.list = { ...hub.list, version: 6, format }
    const list = listOf(version, { blobV3: undefined })
    expect(await app.syncAllowlist(hub.id, list, { acceptCurrent: true })).toBe(isCurrent)
  },
)

test('a list that the hub took although the phone heard of a failure', async () => {
  const app = await startApp()
  const takes = async (version: number, acceptCurrent: boolean) => {
    phone.fault('write 0004', 'fail after', { skip: 1 })
    return app.syncAllowlist(hub.id, listOf(version), { acceptCurrent })
  }
  const hub = world.addHub()
  expect(await takes(1, false)).toBe(false)
  expect(await takes(2, true)).toBe(true)
  expect(hub.list.version).toBe(2)
})

test('a hub whose firmware is being updated gets a list from the update only', async () => {
  const app = await startApp()
  const { setFwUpdating } = await import('@/settings/fw-screen-state')
  const hub = world.addHub()
  await app.prewarm(hub.id)
  setFwUpdating('7', hub.id)
  await expect(app.syncAllowlist(hub.id, listOf(1))).rejects.toThrow('The hub is being updated')
  expect(await app.syncAllowlist(hub.id, listOf(1), { warmOnly: true })).toBe(false)
  expect(await app.syncAllowlist(hub.id, listOf(1), { forFirmwareUpdate: true })).toBe(true)
})

test('where only the warm link may be used, nothing is connected; it stays open afterwards', async () => {
  const app = await startApp()
  const hub = world.addHub()
  expect(await app.syncAllowlist(hub.id, listOf(1), { warmOnly: true })).toBe(false)
  expect(phone.faults.taken).not.toContain('connect')

  await app.prewarm(hub.id)
  expect(await app.syncAllowlist(hub.id, listOf(1), { warmOnly: true })).toBe(true)
  const { anyWarmLink } = await import('../warm/warm-link')
  expect(anyWarmLink()?.infoText).toContain('|v1|')
})
