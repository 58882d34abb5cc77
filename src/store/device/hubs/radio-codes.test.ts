import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { loadedStore, type Store } from '@/store/test-store'
import { worldTimeIso } from '../../../../simulator/clock'
import { phone } from '../../../../simulator/phone/device'
import type { Fault as RadioFault } from '../../../../simulator/phone/faults'
import type { Fault } from '../../../../simulator/server/traffic'
import { type Home, type Hub, newHome } from '../../../../simulator/test-world'

const CODES = '/devices/4/radio-codes/'

let home: Home
let hub: Hub
let store: Store
let installerToken: string

beforeEach(async () => {
  home = newHome()
  hub = home.world.hub('40d3e521')
  hub.firmware = 38

  vi.resetModules()
  store = await loadedStore(home.server)
  const { installerAPI } = await import('@/core/api/api-client')
  const { data } = await installerAPI.unlock(home.server.records.installer.pin)
  installerToken = data.token
})

async function teach(edit: { code?: string; t?: number }, token: string | undefined = installerToken) {
  const result = store.getState().setLockRadioCode('4', { button: 2, ...edit, installerToken: token })
  await vi.advanceTimersByTimeAsync(20_000)
  return result
}

const onServer = () => home.server.records.radioCodes.get(4) ?? []

test('a code is on the hub and the server, and gone from both once it is cleared', async () => {
  expect(await teach({ code: ' 0xA1B2C3 ' })).toBe('sent')
  expect(hub.radioButtons.codes.get(2)).toEqual({ code: 0xa1b2c3, periodUs: 350 })
  expect(onServer()).toMatchObject([{ button: 2, code: 'a1b2c3', t: 350 }])
  expect(await teach({})).toBe('sent')
  expect([hub.radioButtons.codes.size, onServer()]).toEqual([0, []])
})

test.each<{ when: string; fault?: [request: string, Fault]; ended?: true; code?: string; result: string }>([
  { when: 'the installer’s time is over', ended: true, result: 'needs-pin' },
  { when: 'there is no internet', fault: ['GET /installer/verify/', 'lose'], result: 'offline' },
  { when: 'the server fails', fault: ['GET /installer/verify/', { status: 500 }], result: 'server-error' },
  { when: 'it is none', code: 'xyz', result: 'invalid' },
])('a code stays where it is when $when', async ({ fault, ended, code = 'a1b2c3', result }) => {
  if (ended) home.server.records.installer.tokens.clear()
  if (fault) home.server.disturb(...fault)
  expect(await teach({ code })).toBe(result)
  expect([hub.verdicts, onServer()]).toEqual([[], []])
})

test.each<[string, RadioFault, times: number, before: boolean, result: string]>([
  ['heard it, and answers the second time', 'drop after', 1, true, 'sent'],
  ['heard it, and tells it later', 'drop after', 99, false, 'sent'],
  ['may have another one than before', 'drop after', 99, true, 'failed'],
  ['heard nothing at first', 'drop before', 1, true, 'sent'],
  ['never hears it', 'hang before', 99, false, 'failed'],
])('the server gets a code as soon as it is sure that the hub has it: one that %s', async (...row) => {
  const [, fault, times, before, result] = row
  if (before) hub.radioButtons.codes.set(2, { code: 0xffffff, periodUs: 350 })
  const { readInfo, dropWarm } = await import('@/ble/ble-link')
  void readInfo(hub.id)
  await vi.advanceTimersByTimeAsync(1000)
  dropWarm()
  phone.fault('write 0003', fault, { times })
  const taught = teach({ code: 'a1b2c3' })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await taught).toBe(result)
  expect(onServer()).toMatchObject(result === 'sent' ? [{ code: 'a1b2c3' }] : [])
})

test('a button is free again once the hub says so, though its answers are lost', async () => {
  hub.radioButtons.codes.set(2, { code: 0xffffff, periodUs: 350 })
  phone.fault('write 0003', 'drop after', { times: 99 })
  expect(await teach({})).toBe('sent')
})

test('a backup that fails once is made the second time', async () => {
  home.server.disturb(`PUT ${CODES}`, { status: 500 })
  expect(await teach({ code: 'a1b2c3' })).toBe('sent')
  expect(onServer()).toMatchObject([{ code: 'a1b2c3' }])
})

test.each<{ fault: Fault; times: number; result: string }>([
  { fault: 'lose', times: 2, result: 'lock-only' },
  { fault: { status: 403, body: { error: 'installer_token_invalid' } }, times: 1, result: 'pin-expired' },
])('a code that only the hub has is told as "$result", and stays the current one', async row => {
  const { radioCodesOf } = await import('./radio-codes')
  const current = async () => (await radioCodesOf(4))[2]?.code
  await teach({ code: 'ffffff' })
  home.server.disturb(`PUT ${CODES}`, row.fault, row.times)
  expect(await teach({ code: 'a1b2c3' })).toBe(row.result)
  expect(hub.radioButtons.codes.get(2)?.code).toBe(0xa1b2c3)
  expect([await current(), onServer()]).toMatchObject(['a1b2c3', [{ code: 'ffffff' }]])

  // Another installer has been there since.
  home.server.records.radioCodes.set(4, [{ ...onServer()[0]!, code: '123456', updated_at: worldTimeIso() }])
  expect(await current()).toBe('123456')
  await teach({})
  expect(await current()).toBeUndefined()
})

test('while the server is slow with a code, a newer one counts, and nobody else who signs in sends it', async () => {
  const { radioCodesOf } = await import('./radio-codes')
  home.server.disturb(`PUT ${CODES}`, 'hang', 2)
  const taught = teach({ code: 'a1b2c3' })
  await vi.advanceTimersByTimeAsync(5000)
  home.server.records.radioCodes.set(4, [{ button: 2, code: '123456', t: 350, updated_at: worldTimeIso() }])
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await taught).toBe('lock-only')
  expect([(await radioCodesOf(4))[2]?.code, onServer()]).toMatchObject(['123456', [{ code: '123456' }]])

  void teach({ code: 'ffffff' })
  await vi.advanceTimersByTimeAsync(5000)
  await signInApp(home.server, '989121110002')
  await vi.advanceTimersByTimeAsync(30_000)
  expect(home.server.seen(`PUT ${CODES}`)).toHaveLength(2)
})
