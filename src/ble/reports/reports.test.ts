import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { worldClock, worldTime } from '../../../simulator/clock'
import { phone } from '../../../simulator/phone/device'
import type { Fault } from '../../../simulator/server'
import { type Home, newHome, type Server } from '../../../simulator/test-world'

const SARA = '989121110001'
const REZA = '989121110002'
const UNLOCKS = 'POST /devices/4/ble_event/'
const DOORS = 'POST /devices/4/door-report/'
const HOUR = 3_600_000

let home: Home
let server: Server

beforeEach(() => {
  home = newHome()
  server = home.server
})

async function startApp() {
  vi.resetModules()
  const { useAuthStore } = await import('@/core/session/auth-store')
  return { ...(await import('../ble-index')), useAuthStore }
}

async function signedInApp() {
  const app = await startApp()
  await signInApp(server, SARA)
  return app
}

const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * 60_000)
const unlock = (endpointId = 41) => ({ deviceId: 4, at: Date.now(), garage: false, endpointId })

const failure = { deviceId: 4, reason: 'connect_failed', method: 'ble' } as const

/** What the server's log gained since the test began: who opened which door. */
const openings = () =>
  server.records.events
    .filter(({ event_type, id }) => event_type === 'door_unlock' && id > 7)
    .map(({ account, endpoint }) => [account, endpoint])
/** The queue as it lies on the phone. */
const stored = (key: string) => JSON.parse(phone.shelf.getItem(key) ?? '{"entries":[]}').entries

test('an opening without network reaches the server once, days later, under the account that opened', async () => {
  const first = await signedInApp()
  server.offline = true
  await first.recordUnlockLog(unlock())
  await first.flushUnlockLog()
  first.useAuthStore.getState().logout()

  server.offline = false
  const next = await startApp()
  await signInApp(server, REZA)
  await next.flushUnlockLog({ ignoreBackoff: true })
  expect(openings()).toEqual([])

  next.useAuthStore.getState().logout()
  await minutes(2 * 1440)
  await signInApp(server, SARA)
  server.disturb(UNLOCKS, 'lose answer')
  await next.flushUnlockLog()
  await next.flushUnlockLog({ ignoreBackoff: true })
  expect(server.seen(UNLOCKS)).toHaveLength(3)
  expect(server.seen(UNLOCKS).at(-1)?.body).toMatchObject({ at: '2026-03-01T10:00:00.000Z', backfill: true })
  expect(openings()).toEqual([[1, 41]])
  expect(stored('ble_unlock_log_queue')).toEqual([])
})

test.each([
  ['late', 3, false],
  ['early', -3, false],
  ['late, and the app began without network', 3, true],
])('all read when a door really opened, though the phone is three hours %s', async (_, hours, isNewRun) => {
  worldClock.aheadMs = hours * HOUR
  const first = await signedInApp()
  const app = isNewRun ? await startApp() : first
  server.offline = true
  const at = worldTime()
  await app.recordUnlockLog(unlock())
  await app.sendDoorChange(4, true, Date.now())
  await minutes(1)
  server.offline = false
  await app.flushUnlockLog({ ignoreBackoff: true })
  await app.flushDoorReports()
  const opening = server.records.events.findLast(({ event_type }) => event_type === 'door_unlock')
  expect(Math.abs(Date.parse(opening?.created_at ?? '') - at)).toBeLessThanOrEqual(60_000)
  expect(server.seen(UNLOCKS).at(-1)?.body).toMatchObject({ backfill: false })
  const ages = server.seen(DOORS).map(({ body }) => (body as { read_age_ms: number }).read_age_ms)
  expect(Math.max(...ages)).toBeLessThanOrEqual(60_000)
})

test.each<[Fault, number[], number[]]>([
  [{ status: 500 }, [], [1, 2, 3]],
  [{ status: 429 }, [], [1, 2, 3]],
  [{ status: 404 }, [2, 3], []],
  [{ status: 400 }, [2, 3], []],
  ['block page', [], [1, 2, 3]],
])('when the first of three openings meets %j, %j are taken', async (fault, taken, left) => {
  const app = await signedInApp()
  for (const door of [1, 2, 3]) await app.recordUnlockLog(unlock(door))
  server.disturb(UNLOCKS, fault)
  await app.flushUnlockLog()
  expect(openings()).toEqual(taken.map(door => [1, door]))
  expect(stored('ble_unlock_log_queue').map((entry: { endpointId: number }) => entry.endpointId)).toEqual(
    left,
  )
})

test('what failed waits longer each time, unless the connection is back or the clock was set', async () => {
  const app = await signedInApp()
  await app.recordUnlockLog(unlock())
  server.disturb(UNLOCKS, { status: 500 }, 9)
  const waits: number[] = []
  for (let i = 0; i < 7; i++) {
    await app.flushUnlockLog({ ignoreBackoff: true })
    waits.push(stored('ble_unlock_log_queue')[0].nextAt - Date.now())
  }
  expect(waits).toEqual([2000, 4000, 8000, 16_000, 32_000, 60_000, 60_000])
  await app.flushUnlockLog()
  expect(server.seen(UNLOCKS)).toHaveLength(7)
  vi.setSystemTime(Date.now() - 3_600_000)
  await app.flushUnlockLog()
  expect(server.seen(UNLOCKS)).toHaveLength(8)
})

test.each(['ble_event', 'door-report', 'unlock-failed'] as const)(
  '%s: a refusal that meets the next account loses nothing, and nothing is sent as theirs',
  async path => {
    const app = await signedInApp()
    const request = `POST /devices/4/${path}/`
    const [add, flush] = {
      ble_event: [() => app.recordUnlockLog(unlock()), app.flushUnlockLog] as const,
      'door-report': [() => app.sendDoorChange(4, true, Date.now()), app.flushDoorReports] as const,
      'unlock-failed': [() => app.recordUnlockFailure(failure), app.flushUnlockFailures] as const,
    }[path]
    server.offline = true
    await add()
    await add()
    await flush()
    server.offline = false

    const hub = server.records.devices.find(({ id }) => id === 4)!
    const { grants } = hub
    hub.grants = []
    const answer = server.hold(request)
    const before = server.seen(request).length
    const flushed = flush({ ignoreBackoff: true })
    await vi.waitUntil(() => server.seen(request).length > before)
    app.useAuthStore.getState().logout()
    await signInApp(server, REZA)
    answer()
    await flushed
    hub.grants = grants

    app.useAuthStore.getState().logout()
    await minutes(1)
    await signInApp(server, SARA)
    await flush({ ignoreBackoff: true })
    const taken = server.seen(request).filter(({ status }) => status === 200 || status === 201)
    expect(taken.map(({ account }) => account)).toEqual([1, 1])
  },
)

test('an opening that is recorded during a flush goes out with it', async () => {
  const app = await signedInApp()
  await app.recordUnlockLog(unlock(1))
  const answer = server.hold(UNLOCKS)
  const flushed = app.flushUnlockLog()
  await vi.waitUntil(() => server.seen(UNLOCKS).length === 1)
  await app.recordUnlockLog(unlock(2))
  expect(app.flushUnlockLog()).toBe(flushed)
  answer()
  await flushed
  expect(openings()).toEqual([
    [1, 1],
    [1, 2],
  ])
})

test('what the hub tells of the door follows its opening, whether that is still queued or not', async () => {
  const app = await signedInApp()
  const [first, second] = [await app.recordUnlockLog(unlock()), await app.recordUnlockLog(unlock())]
  await app.confirmUnlockLog(4, first, true, 900)
  expect(server.seen(`${UNLOCKS}confirm/`)).toEqual([])
  await app.flushUnlockLog()
  await app.confirmUnlockLog(4, second, false)
  const told = server.records.events.slice(-2).map(({ event_data }) => event_data.door_confirmed)
  expect(told).toEqual([true, false])
})

test('a door report waits for the openings of its hub, and is not sent beside itself', async () => {
  const app = await signedInApp()
  server.disturb(DOORS, 'lose')
  expect(await app.sendDoorChange(4, true, Date.now())).toBe(0)
  await app.recordUnlockLog(unlock())
  server.disturb(UNLOCKS, { status: 500 })
  await app.flushDoorReports()
  expect(server.seen(DOORS)).toHaveLength(1)

  await minutes(1)
  const answer = server.hold(DOORS)
  const closed = app.sendDoorChange(4, false, Date.now())
  await vi.waitUntil(() => server.seen(DOORS).length === 2)
  await app.flushDoorReports()
  answer()
  expect(await closed).toBe(200)
  await app.flushDoorReports()
  const sent = server.seen(DOORS).map(({ body }) => body as { read_age_ms: number })
  expect(sent).toMatchObject([{ open: true }, { open: false }, { open: true, queued: true }])
  expect(sent.map(({ read_age_ms }) => Math.floor(read_age_ms / 60_000))).toEqual([0, 0, 1])
})

test('old reports end: another account’s after 30 days, failures of anybody too, doors after 90', async () => {
  const app = await signedInApp()
  server.offline = true
  await app.recordUnlockLog(unlock())
  await app.recordUnlockLog(unlock(), 2)
  await app.sendDoorChange(4, true, Date.now())
  await app.recordUnlockFailure(failure)
  const left = async (days: number) => {
    await minutes(days * 1440)
    await Promise.all([app.flushUnlockLog(), app.flushDoorReports(), app.flushUnlockFailures()])
    return ['ble_unlock_log_queue', 'door_report_queue', 'unlock_failure_log_queue'].map(
      key => stored(key).length,
    )
  }
  expect(await left(29)).toEqual([2, 1, 1])
  expect(await left(2)).toEqual([1, 1, 0])
  expect(await left(58)).toEqual([1, 1, 0])
  expect(await left(2)).toEqual([1, 0, 0])
})

test('a failure is told without more words than the server takes', async () => {
  const app = await signedInApp()
  await app.recordUnlockFailure({
    ...failure,
    error: 'x'.repeat(250),
    garage: true,
    durationMs: 812.4,
    rssi: -71.6,
  })
  await app.flushUnlockFailures()
  expect(server.seen('POST /devices/4/unlock-failed/')[0]?.body).toEqual({
    reason: 'connect_failed',
    method: 'ble',
    at: '2026-03-01T10:00:00.000Z',
    client_event_id: expect.stringMatching(/^[0-9a-z]{16}-[0-9a-z]+-0$/),
    target: 'garage',
    error: 'x'.repeat(200),
    duration_ms: 812,
    rssi: -72,
  })
})
