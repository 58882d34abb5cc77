import { expect, test, vi } from 'vitest'
import { createHome } from '../home.ts'
import { personAt } from './ask.ts'

test('hours arm a door once it is closed, and the alarm reaches every phone of its people', async () => {
  vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') })
  const home = createHome()
  const pushed = vi.spyOn(home.world, 'push')
  const sara = await personAt(home.server, '989121110001')
  const hub = home.world.hub('40d3e521')
  await sara.send('POST', '/notifications/register/', { token: 'phone-1', prefs: { alarm: true } })
  const alarm = async () => {
    const { door } = (await sara.get('/devices/doors/')).doors[0]
    return [door.armed, door.arm_pending, door.arm_window_end, door.arm_next_start, door.alarm_age_s]
  }

  hub.setDoor({ open: true })
  expect(await sara.send('POST', '/devices/4/door-arm/', { armed: true })).toMatchObject({
    status: 409,
    body: { detail: 'door_open' },
  })
  // 13:30 in Tehran; the hours run from 13:00 to 14:00.
  const hours = [{ days: 127, start: 780, end: 840 }]
  await sara.send('POST', '/devices/4/door-arm-hours/', { hours })
  const [end, tomorrow] = ['2026-03-01T10:30:00.000Z', '2026-03-02T09:30:00.000Z']
  expect(await alarm()).toEqual([false, true, end, tomorrow, null])
  hub.setDoor({ open: false })
  expect(await alarm()).toEqual([true, false, end, tomorrow, null])

  hub.setDoor({ open: true })
  expect(await alarm()).toEqual([true, false, end, tomorrow, 0])
  const data = {
    kind: 'alarm',
    event: 'open',
    deviceId: 4,
    door: 'Entrance',
    alarmAt: '2026-03-01T10:00:00.000Z',
  }
  expect(pushed).toHaveBeenLastCalledWith('phone-1', expect.objectContaining({ channel: 'alarm', data }))

  const { body } = await sara.send('POST', '/devices/4/door-arm/', { armed: false })
  expect(body.door).toMatchObject({ armed: false, arm_off_until: tomorrow })
  hub.setDoor({ open: false })
  expect((await alarm())[0]).toBe(false)

  // Somebody has come home, and switches it on again for the rest of the hours.
  await sara.send('POST', '/devices/4/door-arm/', { armed: true })
  expect((await alarm())[0]).toBe(true)
  vi.setSystemTime(new Date(end))
  pushed.mockClear()
  hub.setDoor({ open: true })
  expect(pushed).not.toHaveBeenCalled()
  hub.setDoor({ open: false })

  // The next day nobody has opened the app before, and then the power is cut for a moment.
  vi.setSystemTime(new Date(tomorrow))
  hub.setDoor({ open: true })
  expect(pushed).toHaveBeenCalledTimes(1)
  hub.setDoor({ open: false })
  hub.restart()
  hub.setDoor({ open: true })
  expect(pushed).toHaveBeenCalledTimes(2)
})

test('nobody turns off the alarm of a door that they may not use', async () => {
  const { server } = createHome()
  server.records.devices[1]!.sensor_endpoint = 51
  const [sara, neda] = [await personAt(server, '989121110001'), await personAt(server, '989121110003')]
  for (const [path, body] of [
    ['door-arm', { armed: false }],
    ['door-arm-hours', { hours: [] }],
  ] as const) {
    expect(await neda.send('POST', `/devices/5/${path}/`, body)).toMatchObject({ status: 403 })
    expect(await sara.send('POST', `/devices/5/${path}/`, body)).toMatchObject({ status: 200 })
  }
})

test('a guest hears of an alarm as long as the access runs', async () => {
  vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') })
  const { server, world } = createHome()
  const pushed = vi.spyOn(world, 'push')
  const [sara, neda] = [await personAt(server, '989121110001'), await personAt(server, '989121110003')]
  await neda.send('POST', '/notifications/register/', { token: 'neda', prefs: {} })
  const hub = world.hub('50e5fa38')
  const alarms = async (valid_until: string) => {
    pushed.mockClear()
    await sara.send('POST', '/devices/5/access/', { user_id: 3, valid_until })
    await sara.send('POST', '/devices/5/door-arm/', { armed: true })
    vi.setSystemTime(Date.now() + 60_000)
    hub.setDoor({ open: true })
    hub.setDoor({ open: false })
    return pushed.mock.calls.filter(([, { channel }]) => channel === 'alarm').length
  }
  expect(await alarms('2026-03-01T12:00:00Z')).toBe(1)
  expect(await alarms('2026-03-01T10:01:30Z')).toBe(0)
})

test('the alarm outside somebody’s hours is for doors that nobody has opened with the app or a code', async () => {
  vi.useFakeTimers({ now: new Date('2026-03-01T18:00:00Z') })
  const { server, world } = createHome()
  const garage = server.records.devices[1]!
  garage.sensor_endpoint = 51
  const sara = await personAt(server, '989121110001')
  const hours = { 51: [{ days: 127, start: 540, end: 1020 }] }
  await sara.send('POST', '/devices/5/access/', { user_id: 2, hours, alarm_outside_hours: true })
  const alarmAfter = (ms: number) => {
    vi.setSystemTime(Date.now() + ms)
    world.hub('50e5fa38').setDoor({ open: true })
    world.hub('50e5fa38').setDoor({ open: false })
    return server.records.arming.get(5)?.alarmAt ?? null
  }
  // Neither a keypad nor a phone without network has reported it yet.
  for (const over of ['keypad', 'ble'] as const) {
    world.hub('50e5fa38').pulses.push({ opcode: 0, ms: 500, at: Date.now(), keyId: '', over })
    expect(alarmAfter(5000)).toBeNull()
  }
  expect(alarmAfter(60_000)).toBe(Date.now())
})
