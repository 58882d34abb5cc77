import { p256 } from '@noble/curves/nist.js'
import { beforeEach, expect, test, vi } from 'vitest'
import { createHome, hands } from '../home.ts'
import type { World } from '../world.ts'
import { personAt } from './ask.ts'
import { newEndpoint } from './devices.ts'
import { household, type Server } from './index.ts'
import { notify } from './push.ts'

const OPEN_DOOR = Buffer.from('0001f4800000', 'hex')
const OPEN_GATE = Buffer.from('0101f4800000', 'hex')

let world: World
let server: Server

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') }) // a Sunday, 13:30 in Tehran
  ;({ world, server } = createHome(household()))
})

/** A phone of the household with a registered key. */
async function phoneOf(number: string) {
  const person = await personAt(server, number)
  const secret = p256.utils.randomSecretKey()
  const publicKey = Buffer.from(p256.getPublicKey(secret, false))
  const key = { public_key: publicKey.toString('hex'), credential_version: 2 }
  const { key_hash } = (await person.send('POST', '/devices/register_key/', key)).body
  return {
    ...person,
    keyHash: key_hash,
    open: async (device: number, command: Buffer, waitsMs = 0) => {
      const { nonce } = await person.get(`/devices/${device}/nonce/`)
      vi.advanceTimersByTime(waitsMs)
      const message = Buffer.concat([Buffer.from(nonce, 'hex'), command])
      const blob = Buffer.concat([publicKey, p256.sign(message, secret), command]).toString('hex')
      const control = { action: 'unlock', parameters: { blob } }
      return person.send('POST', `/devices/${device}/control/`, control)
    },
  }
}

test('a hub that doesn’t know a key gets the list again', async () => {
  const owner = await phoneOf('989121110001')
  const hub = world.hub('40d3e521')
  hub.list = { ...hub.list, keys: new Map() }
  expect((await owner.open(4, OPEN_DOOR)).body).toMatchObject({ result: 2, allowlist_updated: true })
  expect((await owner.open(4, OPEN_DOOR)).body).toMatchObject({ status: 'ok', result: 1 })
  expect(hub.pulses).toMatchObject([{ opcode: 0, ms: 500, over: 'server' }])
  expect((await owner.get('/devices/4/events/')).results[0]).toMatchObject({
    event_type: 'door_unlock',
    user: '989121110001',
    endpoint: 41,
  })
})

test('a command that the server takes up minutes later, as after a restart, opens no door', async () => {
  const owner = await phoneOf('989121110001')
  expect((await owner.open(4, OPEN_DOOR, 120_000)).body).toMatchObject({ status: 'rejected' })
  expect(world.hub('40d3e521').pulses).toEqual([])
})

test('the garage guest opens the garage alone, on working days by day', async () => {
  const guest = await phoneOf('989121110003')
  const hub = world.hub('50e5fa38')
  expect((await guest.get('/devices/')).results).toMatchObject([{ id: 5, name: 'Garage' }])
  expect(await guest.open(5, OPEN_DOOR)).toMatchObject({ status: 403 })
  expect((await guest.open(5, OPEN_GATE)).body).toMatchObject({ status: 'ok' })
  expect(hub.list.keys.get(guest.keyHash)).toBe(2)
  const { version } = await guest.get('/devices/5/hours_table/')
  await guest.send('POST', '/devices/5/fw-version/', { version: 36 })
  expect(await guest.get('/devices/5/hours_table/')).toMatchObject({ version })

  vi.setSystemTime(new Date('2026-03-01T18:00:00Z'))
  const late = await phoneOf('989121110003')
  expect(await late.open(5, OPEN_GATE)).toMatchObject({ status: 403, body: { detail: 'outside_hours' } })
  expect(hub.pulses).toHaveLength(1)
})

test('radio codes are for those alone who may open the car, and for the gate’s owners', async () => {
  const [owner, guest] = [await phoneOf('989121110001'), await phoneOf('989121110003')]
  const garage = server.records.devices.find(({ id }) => id === 5)!
  garage.endpoints.push(
    newEndpoint({ id: 59, kind: 'car', action: 12, config: { rf: { unlock: 'a1b2c3' } } }),
  )
  server.records.radioCodes.set(5, [{ button: 1, code: 'a1b2c4', t: 350, updated_at: '' }])
  const read = async ({ get }: typeof owner) =>
    JSON.stringify([await get('/devices/'), await get('/devices/5/radio-codes/')]).match(/a1b2c\d/g)
  expect(await read(owner)).toEqual(['a1b2c3', 'a1b2c4'])
  expect(await read(guest)).toBeNull()
})

test('a registered key, or one that lost its access, makes a new list; older hubs have no hours table', async () => {
  const owner = await phoneOf('989121110001')
  const before = await owner.get('/devices/5/allowlist/')
  expect((await owner.get('/devices/5/allowlist/')).version).toBe(before.version)
  await phoneOf('989121110003')
  const withGuest = await owner.get('/devices/5/allowlist/')
  expect(withGuest.version).toBeGreaterThan(before.version)
  expect(withGuest.hours_required).toBe((await owner.get('/devices/5/hours_table/')).version)
  expect(await owner.get('/devices/4/hours_table/')).toEqual({ error: 'no_hours_table' })

  server.records.devices.find(({ id }) => id === 5)!.grants.pop()
  expect((await owner.get('/devices/5/allowlist/')).version).toBeGreaterThan(withGuest.version)
})

test('only hubs with a sensor tell of their door', async () => {
  const owner = await phoneOf('989121110001')
  const { doors } = await owner.get('/devices/doors/')
  const states = doors.map((row: { door?: { state: string } }) => row.door?.state)
  expect(states).toEqual([undefined, undefined, undefined, 'closed', 'closed'])
})

test('a hub without a connection to the server gives no nonce', async () => {
  const owner = await phoneOf('989121110001')
  world.hub('40d3e521').network.state = 0
  expect(await owner.get('/devices/4/nonce/')).toEqual({ error: 'device_offline' })
  const { doors } = await owner.get('/devices/doors/')
  expect(doors.map((row: { door?: { lock_online: boolean } }) => row.door?.lock_online)).toContain(false)
})

test('a gate closes by itself once its time is up, unless somebody holds it open', async () => {
  const home = { world, server }
  hands.addScene(home, 'gate that closes by itself')
  const owner = await phoneOf('989121110001')
  const device = server.records.devices.at(-1)!
  const [gate] = device.endpoints
  const hub = world.hub(device.device_id)
  const hold = (hold: boolean) =>
    owner.send('POST', `/devices/${device.id}/endpoints/${gate!.id}/auto-close/hold/`, { hold })

  expect(await hold(true)).toMatchObject({ status: 409 })
  await owner.open(device.id, OPEN_GATE)
  vi.advanceTimersByTime(2000)
  expect(hub.sensor.state.open).toBe(true)
  expect((await hold(true)).body).toMatchObject({ holding: true, key_on_lock: true })
  vi.advanceTimersByTime(120_000)
  expect(hub.sensor.state.open).toBe(true)
  await hold(false)
  vi.advanceTimersByTime(70_000)
  expect(hub.pulses.map(({ opcode }) => opcode)).toEqual([1, 3])
  expect(hub.sensor.state.open).toBe(false)

  await owner.open(device.id, OPEN_GATE)
  hub.answerWith(8)
  vi.advanceTimersByTime(70_000)
  const { results } = await owner.get('/devices/')
  expect(results.at(-1).endpoints[0].auto_close.last_missed.reason).toBe('no_answer')
})

test('a lost phone is signed out with its key', async () => {
  const [lost, owner] = [await phoneOf('989121110001'), await phoneOf('989121110001')]
  await lost.send('POST', '/notifications/register/', { token: 'lost', prefs: {} })
  await owner.send('POST', '/notifications/register/', { token: 'owner', prefs: {} })
  const noticed = vi.spyOn(world, 'push')
  await owner.send('DELETE', `/devices/keys/${lost.keyHash}/`)
  expect(await lost.send('GET', '/devices/')).toMatchObject({ status: 401 })
  expect(await owner.send('GET', '/devices/')).toMatchObject({ status: 200 })
  notify(server, [1], 'unlock', { title: 'Entrance', body: 'Reza is here', data: {} })
  expect(noticed.mock.calls.map(([token]) => token)).toEqual(['owner'])
})

test('tables go on from those that a hub has brought along, or has had from this server', async () => {
  const owner = await phoneOf('989121110001')
  const versions = { version: 38, allowlist_version: 90, keypad_table_version: 50 }
  server.records.keypadReleases.set(4, 0)
  await owner.send('POST', '/devices/4/fw-version/', versions)
  const { version } = await owner.get('/devices/4/allowlist/')
  expect(version).toBeGreaterThan(90)
  expect((await owner.get('/devices/4/keypad_table/')).version).toBeGreaterThan(50)

  // A number that somebody made up. With lists beyond it the hub would forget everybody.
  await owner.send('POST', '/devices/4/fw-version/', { version: 38, allowlist_version: 8_388_607 })
  expect(await owner.get('/devices/4/allowlist/')).toMatchObject({ version })

  await owner.send('DELETE', '/devices/4/')
  const endpoints = [{ kind: 'entrance', label: 'Entrance', action: 0 }]
  const claim = { device_id: '40D3E521', house: 1, endpoints }
  const { id } = (await owner.send('POST', '/devices/claim/', claim)).body
  expect((await owner.get(`/devices/${id}/allowlist/`)).version).toBeGreaterThan(version)
})

test('a removed hub opens for nobody who claims it from afar, also when it was without power', async () => {
  const [owner, stranger] = [await phoneOf('989121110001'), await phoneOf('989121110009')]
  const { id: house } = (await stranger.send('POST', '/houses/', { name: 'Far' })).body
  const endpoints = [{ kind: 'entrance', label: 'Entrance', action: 0 }]
  for (const [id, device_id] of [
    [4, '40d3e521'],
    [5, '50e5fa38'],
  ] as const) {
    const hub = world.hub(device_id)
    hub.setPower(id === 4)
    await owner.send('DELETE', `/devices/${id}/`)
    const claimed = (await stranger.send('POST', '/devices/claim/', { device_id, house, endpoints })).body
    await stranger.send('POST', `/devices/${claimed.id}/broker-credentials/`)
    hub.setPower(true)
    expect(await stranger.get(`/devices/${claimed.id}/nonce/`)).toEqual({ error: 'device_offline' })
    expect(hub.list.keys.size).toBe(0)
  }
})

test('whoever may use a hub that moves to another house comes along as what they were', async () => {
  const [owner, member, guest] = [
    await phoneOf('989121110001'),
    await phoneOf('989121110002'),
    await phoneOf('989121110003'),
  ]
  await owner.send('POST', '/houses/1/members/', { user_id: member.id, can_invite_members: true })
  const villa = (await owner.send('POST', '/houses/', { name: 'Villa' })).body
  await owner.send('PATCH', '/devices/5/', { house: villa.id })
  expect((await guest.get('/houses/')).results).toMatchObject([{ id: villa.id, my_role: 'guest' }])
  const { results } = await member.get('/devices/')
  expect(results.find(({ id }: { id: number }) => id === 5)).toMatchObject({ my_can_invite: true })

  // Else its owner would belong to a house of strangers.
  const { id: house } = (await guest.send('POST', '/houses/', { name: 'Flat' })).body
  expect(await owner.send('PATCH', '/devices/5/', { house })).toMatchObject({ status: 404 })
})

test('what somebody opened is told also after their access was taken', async () => {
  const [owner, guest] = [await phoneOf('989121110001'), await phoneOf('989121110003')]
  const report = () => guest.send('POST', '/devices/5/ble_event/', { client_event_id: 'a', target: 'garage' })
  await owner.send('DELETE', `/devices/5/access/${guest.id}/`)
  vi.advanceTimersByTime(1000)
  expect(await report()).toMatchObject({ status: 201 })
  expect((await owner.get('/devices/5/events/')).results[0]).toMatchObject({ user: '989121110003' })
  expect(await guest.send('POST', '/devices/4/ble_event/', {})).toMatchObject({ status: 404 })
})

test('a gate with one button closes by itself only after a command that has opened it', async () => {
  hands.addScene({ world, server }, 'gate that closes by itself')
  const owner = await phoneOf('989121110001')
  const device = server.records.devices.at(-1)!
  const [gate] = device.endpoints
  gate!.buttons = []
  device.endpoints.push(newEndpoint({ id: 999, kind: 'entrance', action: 0 }))
  const hub = world.hub(device.device_id)
  const pressed = () => hub.pulses.filter(({ opcode }) => opcode === 1).length
  const looseSensorSaysOpen = async () => {
    hub.setDoor({ open: true })
    const hold = (hold: boolean) =>
      owner.send('POST', `/devices/${device.id}/endpoints/${gate!.id}/auto-close/hold/`, { hold })
    await hold(true)
    await hold(false)
    vi.advanceTimersByTime(120_000)
    hub.setDoor({ open: false })
    vi.advanceTimersByTime(1000)
  }
  await owner.open(device.id, OPEN_DOOR)
  await looseSensorSaysOpen()
  expect(pressed()).toBe(0)

  await owner.open(device.id, OPEN_GATE)
  vi.advanceTimersByTime(65_000)
  expect(pressed()).toBe(2)
  hub.setDoor({ open: false })
  vi.advanceTimersByTime(1000)
  await looseSensorSaysOpen()
  expect(pressed()).toBe(2)

  await owner.open(device.id, OPEN_GATE)
  vi.advanceTimersByTime(65_000)
  // The next car comes before the sensor has told that the gate is shut.
  await owner.open(device.id, OPEN_GATE)
  for (const open of [false, true]) {
    vi.advanceTimersByTime(1000)
    hub.setDoor({ open })
  }
  vi.advanceTimersByTime(65_000)
  expect(pressed()).toBe(6)
})

test('what a new owner brings from the page beside the phone comes to their own home', async () => {
  const owner = await phoneOf('989121110009')
  const { id: house } = (await owner.send('POST', '/houses/', { name: 'Flat' })).body
  hands.addScene({ world, server }, 'car', owner.id)
  expect((await owner.get('/devices/')).results).toMatchObject([{ name: 'Car', house }])
})
