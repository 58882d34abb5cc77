import { beforeEach, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { hands } from '../../../../simulator/home'
import { phone } from '../../../../simulator/phone/device'
import { type Home, newHome, seconds } from '../../../../simulator/test-world'

const YAS_ALLEY = 1

let home: Home
beforeEach(() => {
  vi.resetModules()
  home = newHome()
  hands.addScene(home, 'second house')
})

/** Home before somebody with two houses, and what it hears of each hub. */
async function openHome() {
  const { useStore } = await import('@/store/device-store')
  const { useHouseStore, selectedHouse, syncHouse } = await import('@/store/house-store')
  const { useSettings } = await import('@/settings/settings-store')
  const { chooseHouse, followSignals, useHomeSignals } = await import('./home-signals')
  const { touches } = await import('./touches')
  await signInApp(home.server, '989121110001')
  await syncHouse()
  await useStore.getState().fetchAll()
  useHouseStore.setState({ selectedId: YAS_ALLEY })

  const heard: Record<string, number | (() => number)> = {}
  setInterval(() => {
    for (const [id, rssi] of Object.entries(heard))
      useStore.getState().setBleRssi(id, typeof rssi === 'number' ? rssi : rssi())
  }, 200)
  followSignals()
  return {
    heard,
    touches,
    chooseHouse,
    select: useHouseStore.getState().select,
    near: () => useHomeSignals.getState(),
    primary: () => useSettings.getState().primaryLockId,
    house: () => selectedHouse()?.name,
  }
}

test('signals that waver change neither the order of the hubs nor the primary one; a new place does, after 3 s', async () => {
  const { heard, near, primary } = await openHome()
  heard['4'] = -50
  heard['5'] = -65
  await seconds(4)
  expect([near().hubs, primary()]).toEqual([['4'], '4'])

  let turn = 0
  heard['4'] = () => (turn++ % 5 === 0 ? -66 : -52)
  heard['5'] = () => (turn % 5 === 1 ? -50 : -62)
  const seen = new Set<string>()
  for (let i = 0; i < 60; i++) {
    await seconds(0.5)
    seen.add(`${near().hubs} ${primary()}`)
  }
  expect([...seen]).toEqual(['4 4'])

  heard['4'] = -80
  heard['5'] = -50
  await seconds(2)
  expect(primary()).toBe('4')
  await seconds(2)
  expect([near().hubs, primary()]).toEqual([['5'], '5'])
})

test('the doors get their first order once all hubs around are heard', async () => {
  const { heard, near } = await openHome()
  // The phone may begin to listen late.
  await seconds(1.2)
  heard['4'] = -60
  await seconds(0.5)
  heard['5'] = -60
  const orders = new Set<string>()
  for (let i = 0; i < 12; i++) {
    await seconds(0.5)
    orders.add(near().hubs.join())
  }
  expect([...orders]).toEqual(['', '4,5'])
})

test('the doors of a hub that is near come first also where the server knows no houses', async () => {
  const { houses, devices } = home.server.records
  houses.length = 0
  for (const device of devices) Object.assign(device, { house: null })
  const { heard, near } = await openHome()
  heard['5'] = -60
  await seconds(5)
  expect(near().hubs).toEqual(['5'])
})

test('nothing moves while a finger is down', async () => {
  const { heard, near, house, touches } = await openHome()
  heard['4'] = -50
  await seconds(4)
  touches.onPointerDown()
  heard['4'] = -90
  heard['5'] = -50
  await seconds(8)
  expect(near().hubs).toEqual(['4'])
  touches.onPointerUp()
  await seconds(2)
  expect(near().hubs).toEqual(['4'])
  await seconds(2)
  expect([near().hubs, house()]).toEqual([['5'], 'Yas Alley'])
})

test('Home turns to the house that is near once after each return, and else offers it', async () => {
  const { heard, near, house, chooseHouse, select, touches } = await openHome()
  const { modules } = (await import('@/store/device-store')).useStore.getState()
  const villa = modules.find(({ houseId }) => houseId !== YAS_ALLEY)!
  heard[villa.id] = -90
  await seconds(2)
  expect([house(), near().switchedTo]).toEqual(['Villa', villa.houseId])

  heard[villa.id] = -95
  heard['4'] = -50
  await seconds(4)
  expect([house(), near().offered]).toEqual(['Villa', YAS_ALLEY])
  chooseHouse(villa.houseId!)
  await seconds(2)
  expect([house(), near().offered, near().switchedTo]).toEqual(['Villa', undefined, undefined])

  phone.set({ appState: 'background' })
  phone.set({ appState: 'active' })
  await seconds(2)
  expect(house()).toBe('Yas Alley')

  // Whoever has begun to use a house keeps it.
  phone.set({ appState: 'background' })
  phone.set({ appState: 'active' })
  heard['4'] = -95
  heard[villa.id] = -50
  touches.onPointerDown()
  await seconds(1)
  touches.onPointerUp()
  await seconds(5)
  expect([house(), near().offered]).toEqual(['Yas Alley', villa.houseId])

  // So does whoever comes from a page that has chosen one, such as that of a new hub.
  phone.set({ appState: 'background' })
  phone.set({ appState: 'active' })
  select(YAS_ALLEY)
  await seconds(5)
  expect(house()).toBe('Yas Alley')
})

test('right after a return a hold opens no door far away while the phone hears another house', async () => {
  const { heard, house, touches, chooseHouse, select } = await openHome()
  const { holdActions } = await import('./hold-actions')
  const { syncHouse } = await import('@/store/house-store')
  const { startScan } = await import('@/ble/radio/scan-slot')
  startScan(() => {})
  await (await import('@/core/keys/unlock-key')).ensureKeyRegistered()
  const { useStore } = await import('@/store/device-store')
  const { modules } = useStore.getState()
  const villa = modules.find(({ houseId }) => houseId !== YAS_ALLEY)!
  const [entrance] = modules
  const hub = home.world.hub(entrance!.canonicalId)
  for (const far of home.world.hubs.values()) far.rssi = null
  const hold = holdActions(entrance!.endpoints[0]!, entrance!)
  /** How often the door has opened so long after the end of a hold right after a return. */
  async function openings(afterS: number, putAway?: 'before' | 'after', waitS = 0) {
    phone.set({ appState: 'background' })
    await seconds(20)
    phone.set({ appState: 'active' })
    await seconds(waitS)
    touches.onPointerDown()
    hold.onHoldStart()
    await seconds(0.5)
    touches.onPointerUp()
    if (putAway === 'before') phone.set({ appState: 'background' })
    hold.onOpen()
    await seconds(0.1)
    if (putAway === 'after') phone.set({ appState: 'background' })
    await seconds(afterS)
    return hub.pulses.splice(0).length
  }
  expect(await openings(1.2), 'from afar').toBe(1)
  // In the background timers stand still: what waits there would open the door at the next return, hours later.
  expect(await openings(0.2, 'after'), 'from afar, with the phone put away').toBe(1)
  expect(await openings(0.2, 'before'), 'from afar, with the phone put away in the last moment').toBe(1)
  const hearLate = (id: string) => setTimeout(() => Object.assign(heard, { [id]: -60 }), 21_300)
  hearLate(entrance!.id)
  setTimeout(syncHouse, 20_600)
  expect(await openings(1.2), 'at the door, with the houses loaded meanwhile').toBe(1)
  delete heard[entrance!.id]
  hearLate(villa.id)
  expect(await openings(5, undefined, 0.7), 'at the other house, whose hub is heard late').toBe(0)
  select(YAS_ALLEY)
  await useStore.getState().fetchAll()
  heard[entrance!.id] = -90
  heard[villa.id] = -86
  expect(await openings(0.2), 'at the door, with a hub of another flat about as near').toBe(1)

  heard[villa.id] = -70
  expect([await openings(5), house()], 'at the other flat of a building').toEqual([0, 'Villa'])
  select(YAS_ALLEY)
  delete heard[entrance!.id]
  heard[villa.id] = -90
  expect([await openings(5), house()]).toEqual([0, 'Villa'])
  chooseHouse(YAS_ALLEY)
  hold.onOpen()
  await seconds(0.2)
  expect(hub.pulses).toHaveLength(1)
})

test('between two houses the offer to turn to the other one does not come and go', async () => {
  const { heard, near, house, touches } = await openHome()
  const { modules } = (await import('@/store/device-store')).useStore.getState()
  const villa = modules.find(({ houseId }) => houseId !== YAS_ALLEY)!
  touches.onPointerDown()
  await seconds(1)
  touches.onPointerUp()
  heard['4'] = -60
  heard[villa.id] = () => (Date.now() % 2000 < 1000 ? -50 : -70)
  const offers = new Set<number | undefined>()
  for (let i = 0; i < 40; i++) {
    await seconds(0.5)
    offers.add(near().offered)
  }
  expect([house(), ...offers]).toEqual(['Yas Alley', undefined])
})
