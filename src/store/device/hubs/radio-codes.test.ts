import { beforeEach, expect, test, vi } from 'vitest'
import { loadedStore, type Store } from '@/store/test-store'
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

test.each<[string, RadioFault, times: number, result: string]>([
  ['heard it, and answers the second time', 'drop after', 1, 'sent'],
  ['heard it, and never answers', 'drop after', 99, 'failed'],
  ['heard nothing at first', 'drop before', 1, 'sent'],
  ['never hears it', 'hang before', 99, 'failed'],
])('the server gets a code as soon as the hub has agreed: one that %s', async (_, fault, times, result) => {
  phone.fault('write 0003', fault, { times })
  const taught = teach({ code: 'a1b2c3' })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await taught).toBe(result)
  expect(onServer()).toMatchObject(result === 'sent' ? [{ code: 'a1b2c3' }] : [])
})

test.each<{ fault: Fault; result: string }>([
  { fault: 'lose', result: 'lock-only' },
  { fault: { status: 403, body: { error: 'installer_token_invalid' } }, result: 'pin-expired' },
])('a code that only the hub has is told as "$result", and saved on both by the next tap', async row => {
  home.server.disturb(`PUT ${CODES}`, row.fault)
  expect(await teach({ code: 'a1b2c3' })).toBe(row.result)
  expect([hub.radioButtons.codes.get(2)?.code, onServer()]).toEqual([0xa1b2c3, []])
  expect(await teach({ code: 'a1b2c3' })).toBe('sent')
  expect(onServer()).toMatchObject([{ code: 'a1b2c3' }])
})
