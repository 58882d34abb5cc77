/*
 * Follows one guest from unknown to admitted to turned away, against a simulated server and hub.
 * `startApp` signs the app in and loads the code under test, which pushes the key list; `newGuest`
 * registers a second phone with the server and tries the gate with it. The numbers compared are
 * the hub's own answers to those tries.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { bytesToHex } from '@/lib/bytes'
import { buildBleCmd, buildUnlockPayload, messageToSign } from '@/protocol/lock-protocol'
import { phone } from '../../../simulator/phone/device'
import { ask, signIn } from '../../../simulator/server/ask'
import { createSigner } from '../../../simulator/signer'
import { type Home, newHome } from '../../../simulator/test-world'

const SARA = '989121110001'
const NEDA = '989121110003'
/** The hub "Garage", whose gate Neda may use on working days until 20:00. */
const GARAGE = 5
const NIGHT = Date.parse('2026-03-01T20:00:00Z')

let home: Home

beforeEach(() => {
  home = newHome()
})

async function startApp() {
  vi.resetModules()
  await signInApp(home.server, SARA)
  return import('./hub-update')
}

/** A phone of Neda's that the hub has never heard of. */
async function newGuest() {
  const { publicKeyRaw, sign } = createSigner(phone)
  const { token } = await signIn(home.server, NEDA)
  const key = { public_key: bytesToHex(publicKeyRaw), credential_version: 2 }
  await ask(home.server, 'POST', '/devices/register_key/', key, token)
  const hub = home.world.hub('50e5fa38')
  const opensGate = async () => {
    const command = buildBleCmd(1, 500)
    const signature = await sign(messageToSign(hub.freshNonce(), command))
    return hub.receive(buildUnlockPayload(publicKeyRaw, signature, command))
  }
  return { hub, opensGate }
}

test('a hub without network lets a new guest in, within their hours only', async () => {
  const { pushLockAllowlist } = await startApp()
  home.world.hub('50e5fa38').network.state = 2
  const { hub, opensGate } = await newGuest()
  expect(await opensGate()).toBe(2)

  home.server.disturb('GET /devices/5/hours_table/', { status: 500 }, 2)
  const pushed = pushLockAllowlist(GARAGE, hub.id)
  await vi.advanceTimersByTimeAsync(1000)
  // The list must not go out without its hours: the push answers false and the gate still answers
  // 2.
  expect([await pushed, await opensGate()]).toEqual([false, 2])

  expect(await pushLockAllowlist(GARAGE, hub.id)).toBe(true)
  expect(await opensGate()).toBe(1)
  // Nothing is pushed between the last two tries, so the change from 1 to 12 comes from the clock
  // alone.
  vi.setSystemTime(NIGHT)
  expect(await opensGate()).toBe(12)
})
