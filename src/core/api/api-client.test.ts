import { beforeEach, expect, test } from 'vitest'
import { newServer, type Server } from '../../../simulator/test-world'
import { serverNowMs } from '../session/server-clock'
import {
  devicesAPI,
  getFirmwareImage,
  getFirmwareLatest,
  housesAPI,
  keypadsAPI,
  postCmdCursor,
  reportDeviceFwVersion,
  reportDoor,
  usersAPI,
} from './api-client'

let server: Server

beforeEach(() => {
  server = newServer()
})

const answer = (body: object) => server.disturb('*', { status: 200, body })

test.each<[request: string, send: () => Promise<unknown>, body?: object]>([
  ['GET /devices/7/events/?feed=1', () => devicesAPI.getEvents(7, 1)],
  ['GET /devices/7/events/?feed=1&page=2&endpoint=15', () => devicesAPI.getEvents(7, 2, 15)],
  ['GET /houses/3/events/', () => housesAPI.getEvents(3)],
  ['GET /users/invites/', () => usersAPI.listInvites()],
  ['POST /devices/7/ble_event/', () => devicesAPI.logBleUnlock(7), {}],
  [
    'POST /devices/7/ble_event/',
    () => devicesAPI.logBleUnlock(7, 0, true, 15, 'e1', false, true, 3),
    {
      at: '1970-01-01T00:00:00.000Z',
      target: 'garage',
      lock: true,
      action: 3,
      endpoint: 15,
      client_event_id: 'e1',
      backfill: false,
    },
  ],
  [
    'POST /devices/7/fw-version/',
    () => reportDeviceFwVersion(7, 9, undefined, undefined, 60),
    { version: 9, allowlist_version: 0 },
  ],
  [
    'POST /devices/7/fw-version/',
    () => reportDeviceFwVersion(7, 9, 4, '1.0.60.4096.2', 60, 3, 5),
    {
      version: 9,
      allowlist_version: 4,
      allowlist_format: 3,
      keypad_table_version: 5,
      boot: '1.0.60.4096.2',
      uptime: 60,
    },
  ],
  ['DELETE /devices/7/radio-codes/', () => devicesAPI.removeRadioCode(7, 2, 'pin-token'), { button: 2 }],
])('%s', async (request, send, body) => {
  answer({})
  await send()
  const [seen] = server.requests
  expect(`${seen?.method} ${seen?.path}${seen?.query}`).toBe(request)
  expect(seen?.body || undefined).toEqual(body)
})

test('a command is sent again with a wish for a fresh key list, the first time without', async () => {
  for (const retry of [false, true]) {
    answer({ status: 'ok', result: 1 })
    await devicesAPI.remoteUnlock(7, 'beef', retry)
  }
  expect(server.requests.map(({ body }) => body)).toEqual(
    Array(2).fill({ action: 'unlock', parameters: { blob: 'beef' } }),
  )
  expect(server.requests.map(({ headers }) => headers['x-unlock-retry'])).toEqual([undefined, 'allowlist'])
})

test.each([
  [[{ id: 1 }], 1],
  [{ results: [{ id: 1 }] }, 1],
  [{ detail: 'none' }, 0],
])('keypads answered as %j are a list of %i', async (body, length) => {
  answer(body)
  expect(await keypadsAPI.list(7)).toHaveLength(length)
})

test('houses are usable without their members, and with one who has no account', async () => {
  const member = { user: { id: 2 }, role: 'member' }
  answer({ results: [{ id: 1 }, { id: 2, members: [{ user: null, role: 'guest' }, member] }] })
  expect((await housesAPI.getHouses()).map(({ members }) => members)).toEqual([[], [member]])
})

test('firmware comes decoded, and packed only when the server says so', async () => {
  answer({ version: 41, size: 3, sha256: 'ab', manifest: 'AQI=', notes: '' })
  expect(await getFirmwareLatest()).toMatchObject({ version: 41, manifest: Uint8Array.of(1, 2) })
  for (const encoding of ['deflate', 'zip', undefined]) answer({ version: 41, image: 'AQID', encoding })
  const images = [await getFirmwareImage(true), await getFirmwareImage(true), await getFirmwareImage(true)]
  expect(images.map(({ encoding }) => encoding)).toEqual(['deflate', 'raw', 'raw'])
  expect(images[0]?.bytes).toEqual(Uint8Array.of(1, 2, 3))
  expect(server.requests.at(-1)?.query).toBe('?encoding=deflate')
})

test('a door report never fails: its caller learns how it went', async () => {
  const report = { open: true, read_age_ms: 0, live_change: true }
  answer({})
  server.disturb('*', { status: 404 })
  server.disturb('*', 'lose')
  const statuses = [await reportDoor(7, report), await reportDoor(7, report), await reportDoor(7, report)]
  expect(statuses).toEqual([200, 404, 0])
})

test('the server’s clock is learned from the tables that it issues, and what it is told goes by that', async () => {
  answer({ version: 1, blob: '', issued_at: Date.now() / 1000 + 3600 })
  await devicesAPI.getHoursTable(7)
  expect(serverNowMs() - Date.now()).toBeCloseTo(3_600_000, -3)
  answer({})
  await postCmdCursor(7, 1, 2, 0, 0, Date.now())
  const { at = '' } = (server.requests.at(-1)?.body ?? {}) as { at?: string }
  expect(Date.parse(at) - Date.now()).toBeCloseTo(3_600_000, -3)
  answer({ id: 4 })
  await keypadsAPI.get(7, 4)
  expect(Math.abs(serverNowMs() - Date.now())).toBeLessThan(2000)
})
