import { beforeEach, expect, test, vi } from 'vitest'
import { loadedStore } from '@/store/test-store'
import { phone } from '../../../../simulator/phone/device'
import { type Home, newHome, seconds } from '../../../../simulator/test-world'

let home: Home
beforeEach(() => {
  vi.resetModules()
  home = newHome()
})

/** 500 ms, as long as a hold. */
const aHold = () => seconds(0.5)

/** Home in front of somebody without network, who may use the hub at the entrance and the one in the garage. */
async function openHome() {
  const useStore = await loadedStore(home.server)
  const { hasWarmLink } = await import('@/ble/ble-index')
  const { startHomeScan } = await import('./home-scan')
  const { holdActions } = await import('./hold-actions')
  home.server.offline = true
  const hubs = [...home.world.hubs.values()]
  for (const hub of hubs) {
    hub.network.state = 2
    hub.rssi = null
  }
  const [entrance, garage] = useStore
    .getState()
    .modules.map((module, i) => ({ hub: hubs[i]!, hold: holdActions(module.endpoints[0]!, module) }))
  /** The hub to which a link is open, if any. */
  const linked = () => hubs.find(hub => hasWarmLink(hub.id))
  return { store: useStore, entrance: entrance!, garage: garage!, linked, stop: startHomeScan() }
}

test('a near hub has its link before the finger comes: a hold opens with one write, a short tap does nothing', async () => {
  const { entrance, linked } = await openHome()
  entrance.hub.rssi = -60
  await seconds(3)
  expect(linked()).toBe(entrance.hub)

  entrance.hold.onHoldStart()
  await seconds(0.2)
  expect(entrance.hub.pulses).toHaveLength(0)
  await seconds(2)

  entrance.hold.onHoldStart()
  await aHold()
  phone.faults.taken.length = 0
  entrance.hold.onOpen()
  await seconds(0.1)
  expect(entrance.hub.pulses).toHaveLength(1)
  expect(phone.faults.taken.filter(step => /^(write|read) (?!0009)/.test(step))).toEqual([
    'write 0003',
    'read 0006',
  ])
})

test('after a hold out of reach, walking up to the hub is enough to have its link again', async () => {
  const { store, entrance, linked } = await openHome()
  entrance.hold.onHoldStart()
  await aHold()
  entrance.hold.onOpen()
  await seconds(30)
  expect(store.getState().unlockResult?.outcome).toBe('not-sent')
  entrance.hub.rssi = -60
  await seconds(3)
  expect(linked()).toBe(entrance.hub)
})

test('two hubs in reach take turns, and a touch brings the link to its hub at once', async () => {
  const { store, entrance, garage, linked } = await openHome()
  entrance.hub.rssi = -50
  garage.hub.rssi = -60
  await seconds(3)
  const first = linked() === entrance.hub ? entrance : garage
  const second = first === entrance ? garage : entrance
  expect(linked()).toBe(first.hub)
  await seconds(15)
  expect(linked()).toBe(second.hub)
  expect(Object.values(store.getState().deviceDoor).map(door => door.open)).toEqual([false, false])

  first.hold.onHoldStart()
  await aHold()
  expect(linked()).toBe(first.hub)
  await seconds(11)
  expect(linked()).toBe(first.hub)
})

test('in the background Home lets go of its hub, and has it back on the return', async () => {
  const { entrance, linked, stop } = await openHome()
  entrance.hub.rssi = -60
  await seconds(3)
  phone.set({ appState: 'background' })
  await seconds(1)
  expect(linked()).toBeUndefined()
  phone.set({ appState: 'active' })
  await seconds(3)
  expect(linked()).toBe(entrance.hub)
  stop()
  await seconds(20)
  expect(linked()).toBeUndefined()
})

test('what a hub tells of its network stays true for as long as Home is open beside it', async () => {
  const { netNow } = await import('@/store/device/roads/adaptive-road')
  const { store, entrance } = await openHome()
  const net = () => netNow(store, store.getState().modules[0]!)
  for (const state of [3, 1] as const) {
    entrance.hub.network.state = state
    entrance.hub.rssi = -60
    await seconds(200)
    expect(net()).toBe(state)
  }
})

test('a hub that can not tell its door gets a link when it comes within reach, and no other until it has left', async () => {
  const { store, entrance, linked } = await openHome()
  entrance.hub.firmware = 5
  store.setState({ deviceFw: { [entrance.hub.id]: 5 } })
  const linkWithin = async (rssi: number) => {
    entrance.hub.rssi = rssi
    await seconds(3)
    return linked() !== undefined
  }
  expect(await linkWithin(-85)).toBe(false)
  expect(await linkWithin(-60)).toBe(true)
  await seconds(30)
  expect(await linkWithin(-61)).toBe(false)
  expect(await linkWithin(-85)).toBe(false)
  expect(await linkWithin(-60)).toBe(true)
})

test.each([5, 21])(
  'where the server can not be asked, a hub (firmware %i) gets the key list that the phone has',
  async firmware => {
    const { store, entrance, linked } = await openHome()
    entrance.hub.firmware = firmware
    store.setState({ deviceFw: { [entrance.hub.id]: firmware } })
    home.server.offline = false
    home.server.records.devices[0]!.grants.pop()
    await store.getState()._syncAllowlist('4')
    home.server.offline = true
    await seconds(300)
    const before = entrance.hub.list.version
    entrance.hub.rssi = -60
    await seconds(3)
    expect(entrance.hub.list.version).toBeGreaterThan(before)
    // An old hub has only this link, and others want to come in, too.
    for (const _ of Array(3)) {
      await seconds(15)
      expect(linked() !== undefined).toBe(firmware === 21)
    }
  },
)

test('a hub that loses every link over its key list is left alone for the doors after three tries', async () => {
  const { entrance } = await openHome()
  home.server.offline = false
  home.server.records.devices[0]!.grants.pop()
  phone.fault('write 0004', 'hang before', { times: 100 })
  entrance.hub.rssi = -60
  await seconds(280)
  expect(phone.faults.taken.filter(step => step === 'write 0004')).toHaveLength(3)
})

test.each([5, 38])(
  'beside Home, a hub without network (firmware %i) learns whose access has ended',
  async firmware => {
    const { store, entrance } = await openHome()
    home.server.offline = false
    entrance.hub.firmware = firmware
    store.setState({ deviceFw: { [entrance.hub.id]: firmware } })
    entrance.hub.rssi = -60
    await seconds(20)
    const { grants } = home.server.records.devices[0]!
    /** Another phone takes something from Reza. Answers whether the hub has a newer list then. */
    const reachesHub = async (change: () => unknown, within: number) => {
      const before = entrance.hub.list.version
      change()
      await seconds(within)
      return entrance.hub.list.version > before
    }
    expect(await reachesHub(() => Object.assign(grants[1]!, { can_control_garage: false }), 300)).toBe(true)
    expect(await reachesHub(() => grants.pop() && store.getState().fetchAll(), 20)).toBe(true)
  },
)

test.each(['under the finger', 'while the phone had no link to its hub'])(
  'a gate that somebody else has opened %s is not closed by a hold',
  async when => {
    const { store, garage } = await openHome()
    const { holdActions } = await import('./hold-actions')
    const { dropWarm } = await import('@/ble/ble-link')
    const module = store.getState().modules.find(({ name }) => name === 'Garage')!
    const { onHoldStart, onOpen } = holdActions(
      module.endpoints.find(({ kind }) => kind === 'parking')!,
      module,
    )
    // What the server knew of the gate is old by then.
    await seconds(100)
    garage.hub.rssi = -60
    await seconds(5)
    if (when !== 'under the finger') {
      dropWarm()
      await seconds(1)
      garage.hub.setDoor({ open: true })
    }
    onHoldStart()
    await aHold()
    garage.hub.setDoor({ open: true })
    await seconds(0.1)
    onOpen()
    await seconds(1)
    expect(garage.hub.pulses).toHaveLength(0)
    expect(JSON.stringify(store.getState().toast)).toContain('has just been opened')
    // Whoever sees the open gate may close it.
    onHoldStart()
    await aHold()
    onOpen()
    await seconds(3)
    expect(garage.hub.pulses).toHaveLength(1)
  },
)

test.each([
  ['open', { open: true }, undefined, [1, 'Close command sent to Parking']],
  ['where no sensor tells', { paired: false }, undefined, [1, 'Open / close command sent to Parking']],
  ['closed, and is opened', { open: false }, { open: true }, [0, 'Parking has just been opened']],
])('a hold from afar does to a gate what is meant: it stands %s', async (_, door, meanwhile, end) => {
  const { store } = await openHome()
  const { holdActions } = await import('./hold-actions')
  const hub = home.world.hub('50e5fa38')
  home.server.offline = false
  hub.network.state = 3
  hub.setDoor(door)
  await store.getState().fetchAll()
  const module = store.getState().modules.find(({ name }) => name === 'Garage')!
  const hold = holdActions(module.endpoints.find(({ kind }) => kind === 'parking')!, module)
  hold.onHoldStart()
  await aHold()
  if (meanwhile) {
    hub.setDoor(meanwhile)
    await store.getState().pollDoors()
  }
  hold.onOpen()
  await seconds(1)
  expect([hub.pulses.length, store.getState().toast]).toEqual(end)
})
