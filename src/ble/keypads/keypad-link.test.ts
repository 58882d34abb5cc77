/*
 * Runs the radio code for keypads against simulated hubs and keypads, in a world made anew for
 * each test. `startApp` loads a fresh copy of the module, so what a later copy still knows can
 * only come from storage. Scans and repeated reads wait on timers, which is why the tests start
 * them first, then move the time, then await them.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { bytesToHex } from '@/lib/bytes'
import { Keypad } from '../../../simulator/keypad'
import { printOf, writePinBlob } from '../../../simulator/keypad-tables'
import { newWorld, START, type World } from '../../../simulator/test-world'

const CODE = '135790'

let world: World

beforeEach(() => {
  world = newWorld()
})

const startApp = () => {
  vi.resetModules()
  return import('./keypad-link')
}

const newKeypad = (firmware = 3) => world.add(new Keypad(world.hubs, firmware))

/** For keypad and hub, with one code. */
function pinsFor(keypadId: string, hubId = '1a2b3c4d', version = 1) {
  const codes = [{ print: printOf(CODE), id: 1, from: 0, until: 0 }]
  const blob = writePinBlob({ keypadId, version, issuedAt: START / 1000, hubId: hubId.toUpperCase(), codes })
  return Buffer.from(blob).toString('base64')
}

const passed = (ms: number) => vi.advanceTimersByTimeAsync(ms)

test('a keypad is found nearby, tells who it is, and is found again without a search', async () => {
  const keypad = newKeypad()
  const { scanKeypads, readKeypadIdentity, checkKeypad } = await startApp()
  await expect(checkKeypad(keypad.id)).rejects.toThrow('Keypad not found nearby')

  const found = new Promise<string>(resolve => scanKeypads(resolve))
  await passed(500)
  expect(await found).toBe(keypad.id)
  expect(await readKeypadIdentity(keypad.id)).toMatchObject({
    publicKeyHex: bytesToHex(keypad.publicKey),
    info: { fw: 3, clockSet: false },
  })
  // The new copy has no memory of its own and `checkKeypad` never scans, so this passes only
  // through the address noted earlier. The lower-case id has to find that note too.
  const next = await startApp()
  expect(await next.checkKeypad(keypad.id.toLowerCase())).toMatchObject({ pinVersion: 0 })
})

test('what only has its name isn’t the keypad', async () => {
  const keypad = newKeypad()
  const other = Object.assign(newKeypad(), { name: 'Zemi-KP-11111111' })
  keypad.rssi = null
  const { readKeypadIdentity } = await startApp()
  await expect(readKeypadIdentity('11111111')).rejects.toThrow('keypad-identity')
  other.rssi = null
  // The rejection is awaited only after the time has passed but gets its handler here, so it is
  // never unhandled meanwhile.
  const missed = expect(readKeypadIdentity(keypad.id)).rejects.toThrow('Keypad not found nearby')
  await passed(15_000)
  await missed
})

test('a keypad that takes its codes says so, and opens the door with them', async () => {
  const hub = world.addHub()
  const keypad = newKeypad()
  hub.allow(keypad.publicKey)
  const { pushKeypadPins, readKeypadProof } = await startApp()
  const { keypadNotes } = await import('./keypad-notes')
  // The ack is 80 hex digits, 40 bytes, and begins with the version.
  expect(await pushKeypadPins(keypad.id, pinsFor(keypad.id, hub.id), 1)).toMatchObject({
    ackHex: expect.stringMatching(/^00000001.{72}$/),
    info: { pinVersion: 1, clockSet: true },
  })
  expect([keypad.type(CODE), keypad.type('000000')]).toEqual(['opened', 'wrong'])
  expect(hub.pulses).toMatchObject([{ opcode: 0, over: 'keypad' }])
  expect((await keypadNotes(keypad.id)).clockOk).toBe(true)

  // One connection right after the other; without a code typed there is no proof yet.
  expect(await readKeypadProof(keypad.id)).toBeUndefined()
  keypad.type('A4711')
  expect(await readKeypadProof(keypad.id)).toHaveLength(64)
})

test('one that doesn’t take them is asked for a while, and tells what it holds', async () => {
  const keypad = newKeypad()
  const { pushKeypadPins } = await startApp()
  await pushKeypadPins(keypad.id, pinsFor(keypad.id), 1)
  // Only the last base64 group is replaced, so the header still passes the phone's own check and
  // it is the keypad that refuses.
  const damaged = pinsFor(keypad.id, undefined, 2).replace(/....$/, 'AAAA')
  const push = pushKeypadPins(keypad.id, damaged, 2)
  // Six reads have five pauses of 500 ms between them, so the last one is due after 2500 ms.
  await passed(2500)
  expect(await push).toMatchObject({ ackHex: expect.stringMatching(/^00000001/), info: { pinVersion: 1 } })
})

// The first two fail on the blob's header before any connection; the third depends on the firmware
// number, which is read only once connected.
test.each([
  ['codes of another keypad', 3, () => pinsFor('11111111'), 1, 'keypad-blob'],
  ['an older version than was promised', 3, pinsFor, 2, 'keypad-blob'],
  ['a keypad that takes no codes', 2, pinsFor, 1, 'keypad-firmware'],
])('%s: nothing is written', async (_, firmware, pins, version, message) => {
  const keypad = newKeypad(firmware)
  const { pushKeypadPins } = await startApp()
  await expect(pushKeypadPins(keypad.id, pins(keypad.id), version)).rejects.toThrow(message)
  expect(keypad.pins).toBeUndefined()
})
