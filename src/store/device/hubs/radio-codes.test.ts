import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { createHome, type Home } from '../../../../simulator/home'
import { phone } from '../../../../simulator/phone/device'
import type { Fault } from '../../../../simulator/server/traffic'

const CODES = '/devices/4/radio-codes/'

let home: Home
let hub: ReturnType<Home['world']['addHub']>
let store: typeof import('../../device-store')['useStore']
let installerToken: string

beforeEach(async () => {
  vi.useFakeTimers({ now: Date.parse('2026-03-01T10:00:00Z') })
  phone.reset()
  home = createHome()
  phone.join(home.world)
  hub = home.world.hubs.get('40d3e521')!
  hub.firmware = 38

  vi.resetModules()
  store = (await import('../../device-store')).useStore
  const { ensureKeyRegistered } = await import('@/ble/ble-index')
  const { installerAPI } = await import('@/core/api/api-client')
  await signInApp(home.server, '989121110001')
  await ensureKeyRegistered()
  await store.getState().fetchAll()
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

test.each<{ fault: Fault; result: string }>([
  { fault: 'lose', result: 'lock-only' },
  { fault: { status: 403, body: { error: 'installer_token_invalid' } }, result: 'pin-expired' },
])('a code that only the hub has is told as "$result"', async ({ fault, result }) => {
  home.server.disturb(`PUT ${CODES}`, fault)
  expect(await teach({ code: 'a1b2c3' })).toBe(result)
  expect(hub.radioButtons.codes.has(2)).toBe(true)
})
