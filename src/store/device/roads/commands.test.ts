import { beforeEach, expect, test, vi } from 'vitest'
import type { EndpointRecord } from '@/model/records/device-record'
import { hubKeyOf } from '@/model/records/module'
import { testDoor, testHub } from '@/model/records/test-hub'
import type { RemoteAction } from '@/protocol/lock-protocol'
import { loadedStore } from '@/store/test-store'
import { hands } from '../../../../simulator/home'
import { phone } from '../../../../simulator/phone/device'
import { type Home, type Hub, newHome, START, seconds } from '../../../../simulator/test-world'

let home: Home
let hub: Hub

beforeEach(() => {
  home = newHome()
  hub = home.world.hub('40d3e521')
  hub.network.state = 0
})

const startApp = () => {
  vi.resetModules()
  return loadedStore(home.server)
}

const relay = testDoor(41, 'entrance', 0)
const gate = testDoor(42, 'parking', 1, { config: { pulseMs: 120, closeAction: 2 } })
const car = testDoor(43, 'car', 10)
const ac = testDoor(44, 'ac', 0)

test.each<{
  does: string
  doors: EndpointRecord[]
  mayNot?: 'can_control_door' | 'can_control_garage'
  press: [door: number, kind: 'open' | 'close'] | 'hold'
  sent?: { opcode: number; ms?: number }
  told?: string
}>([
  { does: 'opens the main door', doors: [relay, gate], press: 'hold', sent: { opcode: 0 } },
  {
    does: 'opens the gate where only that is allowed',
    doors: [relay, gate],
    mayNot: 'can_control_door',
    press: 'hold',
    sent: { opcode: 1, ms: 300 },
  },
  {
    does: 'tells who may open nothing',
    doors: [gate],
    mayNot: 'can_control_garage',
    press: 'hold',
    told: 'You have no access to the garage',
  },
  { does: 'closes a gate by its other button', doors: [gate], press: [0, 'close'], sent: { opcode: 2 } },
  { does: 'drives a car over Bluetooth', doors: [car], press: [0, 'open'], sent: { opcode: 10 } },
  { does: 'leaves the building shut for an air conditioner', doors: [relay, ac], press: [1, 'open'] },
])('a press $does', async ({ doors, mayNot, press, sent, told }) => {
  const store = await startApp()
  const rights = mayNot ? { [mayNot]: false } : {}
  const module = testHub({ id: 4, device_id: hub.id, endpoints: doors }, rights)
  hub.firmware = 25
  store.setState({ modules: [module], deviceFw: { [hubKeyOf(hub.id)]: 25 } })
  if (press === 'hold') void store.getState().toggleLock('4')
  else void store.getState().endpointAction('4', module.endpoints[press[0]]!, press[1])
  await seconds(30)
  expect(hub.pulses).toMatchObject(sent ? [sent] : [])
  expect(store.getState().unlockResult?.message).toBe(told)
})

test.each([
  { what: 'car', door: car, wifi_ssid: 'Home' },
  { what: 'hub that has no Wi-Fi', door: gate, wifi_ssid: null },
])('whoever finds no $what isn’t sent to look for a network', async ({ door, wifi_ssid }) => {
  const store = await startApp()
  const module = testHub({ id: 4, device_id: hub.id, endpoints: [door], wifi_ssid })
  store.setState({ modules: [module], deviceFw: { [hubKeyOf(hub.id)]: 25 } })
  hub.rssi = null
  phone.set({ online: false })
  await seconds(60)
  void store.getState().endpointAction('4', module.endpoints[0]!, 'open')
  await seconds(30)
  expect(store.getState().unlockResult?.message).toMatch(/^Searched/)
})

test.each([
  { verdict: 8, told: 'Another command is still running. Wait a moment and try again.' },
  { verdict: 12, told: 'Your access is only every day, 08:00 to 20:00', hours: true },
  { verdict: 12, told: "You can't open this door at this time" },
  { verdict: 3, told: 'The Zemi Hub rejected the request — please try again.' },
])('a hub that answers $verdict is told as "$told"', async ({ verdict, told, hours }) => {
  const store = await startApp()
  if (hours)
    store.setState(({ modules }) => ({
      modules: modules.map(module => ({
        ...module,
        myHours: { 41: [{ days: 127, start: 480, end: 1200 }] },
      })),
    }))
  hub.answerWith(verdict)
  const texts = new Set<string | null | undefined>()
  store.subscribe(({ toast, unlockResult }) => texts.add(toast ?? unlockResult?.message))
  void store.getState().toggleLock('4')
  await seconds(30)
  expect([...texts]).toContain(told)
  expect(hub.pulses).toEqual([])
})

test.each<{ link: string; spoil(): unknown; moves: number; outcome?: string; told?: RegExp }>([
  { link: 'ends before the command', spoil: () => phone.fault('sign', 'drop after'), moves: 1 },
  {
    link: 'ends after the command',
    spoil: () => phone.fault('write 0003', 'drop after'),
    moves: 1,
    outcome: 'outcome-unknown',
    told: /may already have opened/,
  },
  {
    link: 'never comes up',
    spoil: () => (hub.rssi = null),
    moves: 0,
    outcome: 'not-sent',
    told: /found no Zemi Hub nearby/,
  },
  {
    link: 'is held up by another step',
    async spoil() {
      const { prewarm } = await import('@/ble/ble-index')
      await prewarm(hub.id)
      phone.fault('read 0009', 'late before', { ms: 25_000 })
      await seconds(0)
    },
    moves: 0,
    outcome: 'not-sent',
    told: /^Couldn’t reach the Zemi Hub/,
  },
])('when the link $link, the person reads what the door did; whoever may try again opens it', async row => {
  const store = await startApp()
  await row.spoil()
  void store.getState().toggleLock('4')
  await seconds(90)
  const { unlockResult } = store.getState()
  expect(hub.pulses).toHaveLength(row.moves)
  expect(unlockResult?.outcome).toBe(row.outcome)
  expect(unlockResult?.message ?? '').toMatch(row.told ?? /^$/)
  hub.rssi = -60
  unlockResult?.retry?.()
  await seconds(5)
  expect(hub.pulses).toHaveLength(1)
})

test('the pause between two openings outlives a restart, but not a phone clock that was set back', async () => {
  const store = await startApp()
  void store.getState().toggleLock('4')
  await seconds(5)
  const again = await startApp()
  void again.getState().toggleLock('4')
  await seconds(1)
  expect(again.getState().toast).toBe('Please wait 15s before unlocking again')
  await seconds(4)
  expect(hub.pulses).toHaveLength(1)

  vi.setSystemTime(START - 3_600_000)
  void again.getState().toggleLock('4')
  await seconds(10)
  expect(hub.pulses).toHaveLength(2)
})

test.each([
  { press: 'hold', opcode: 3 },
  { press: 'button', opcode: 1 },
])('a $press does what it says, also once a gate has other buttons', async ({ press, opcode }) => {
  const store = await startApp()
  const hubWith = (open: RemoteAction, close: RemoteAction) => {
    const buttons = [
      { action: open, role: 'open' },
      { action: close, role: 'close' },
    ]
    return testHub({ id: 4, device_id: hub.id, endpoints: [{ ...gate, action: open, buttons }] })
  }
  const remembered = hubWith(1, 2)
  const [door] = remembered.endpoints
  store.setState({ modules: [remembered], accessRefreshing: true })
  const { endpointAction, pressDoorButton } = store.getState()
  void (press === 'hold' ? endpointAction('4', door!, 'open') : pressDoorButton('4', door!, 2))
  await seconds(1)
  store.setState({ modules: [hubWith(3, 1)], accessRefreshing: false })
  await seconds(30)
  expect(hub.pulses).toMatchObject([{ opcode }])
})

test.each([
  { road: 'the server', network: 3 },
  { road: 'Bluetooth', network: 2 },
] as const)(
  'a gate in motion can be stopped through $road, and nothing else moves it sooner',
  async ({ network }) => {
    hands.addScene(home, 'gate that closes by itself')
    const { id, device_id } = home.server.records.devices.at(-1)!
    hub = home.world.hub(device_id)
    hub.network.state = network
    const store = await startApp()
    const press = async (button: RemoteAction, wait = 4) => {
      const [gate] = store.getState().modules.find(module => module.id === String(id))!.endpoints
      void store.getState().pressDoorButton(String(id), gate!, button)
      await seconds(wait)
      return hub.pulses.map(({ opcode }) => opcode)
    }
    const [open, stop, close] = [1, 2, 3] as const
    home.server.disturb(`POST /devices/${id}/control/`, 'lose answer')
    phone.fault('write 0003', 'drop after')
    expect(await press(close, 1)).toEqual([close])
    expect(await press(stop)).toEqual([close, stop])
    expect(await press(open)).toEqual([close, stop])
    expect(await press(stop)).toEqual([close, stop, stop])
    await seconds(20)
    expect(await press(open)).toEqual([close, stop, stop, open])
  },
)

test('a hold on a gate that is gone opens nothing else on its output', async () => {
  const store = await startApp()
  const hubWith = (id: number) => testHub({ id: 4, device_id: hub.id, endpoints: [{ ...gate, id }] })
  const remembered = hubWith(1)
  store.setState({ modules: [remembered], accessRefreshing: true })
  const hold = store.getState().endpointAction('4', remembered.endpoints[0]!, 'open')
  await seconds(1)
  store.setState({ modules: [hubWith(2)], accessRefreshing: false })
  await seconds(30)
  expect(await hold).toBe('rejected')
  expect(store.getState().unlockResult?.message).toBe('You have no access to the garage')
  expect(hub.pulses).toEqual([])
})

test('a gate whose buttons change while its command is on the way gets none, and the next try is right', async () => {
  const store = await startApp()
  const hubWith = (action: RemoteAction) =>
    testHub({ id: 4, device_id: hub.id, endpoints: [{ ...gate, action, config: { pulseMs: 120 } }] })
  const remembered = hubWith(1)
  store.setState({ modules: [remembered] })
  phone.fault('connect', 'late before', { ms: 1000 })
  void store.getState().endpointAction('4', remembered.endpoints[0]!, 'open')
  await seconds(0.5)
  store.setState({ modules: [hubWith(3)] })
  await seconds(30)
  expect(hub.pulses).toEqual([])
  expect(store.getState().unlockResult?.message).toBe('Unlock failed')
  store.getState().unlockResult?.retry?.()
  await seconds(30)
  expect(hub.pulses).toMatchObject([{ opcode: 3 }])
})

test.each([0, 500])('a load that begins %i ms after a hold only delays it', async after => {
  const store = await startApp()
  phone.fault('connect', 'late before', { ms: 1000 })
  home.server.disturb('GET /devices/', { lateMs: 3000 })
  setTimeout(() => void store.getState().fetchAll(), after)
  void store.getState().toggleLock('4')
  await seconds(20)
  expect(hub.pulses).toHaveLength(1)
  expect(store.getState().unlockResult).toBeNull()
})

test('a phone that fell asleep on the way opens no door when it wakes', async () => {
  const store = await startApp()
  home.server.disturb('GET /devices/', { lateMs: 3000 })
  void store.getState().fetchAll()
  void store.getState().toggleLock('4')
  await seconds(1)
  vi.setSystemTime(Date.now() + 3 * 3_600_000)
  await seconds(20)
  expect(hub.pulses).toEqual([])
  expect(store.getState().unlockResult).toMatchObject({ message: 'Unlock failed', outcome: 'not-sent' })
})

test('a phone whose key fails says so, and tells the server why', async () => {
  const store = await startApp()
  phone.fault('sign', 'fail before', { times: 9 })
  void store.getState().toggleLock('4')
  await seconds(30)
  expect(store.getState().unlockResult).toMatchObject({ message: 'Unlock failed', outcome: 'not-sent' })
  expect(home.server.seen('POST /devices/4/unlock-failed/').map(({ body }) => body)).toMatchObject([
    { reason: 'credential_error', method: 'ble' },
  ])
})
