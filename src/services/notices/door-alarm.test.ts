import { beforeEach, describe, expect, test, vi } from 'vitest'
import { signInApp } from '@/core/session/test-sign-in'
import { worldClock } from '../../../simulator/clock'
import { phone } from '../../../simulator/phone/device'
import { type Home, type Hub, newHome, seconds } from '../../../simulator/test-world'

// The router draws pages, which Node can't.
vi.mock('expo-router', () => ({ router: { canDismiss: () => false, navigate() {}, push() {} } }))

let home: Home
let hub: Hub

beforeEach(() => {
  home = newHome()
  hub = home.world.hub('40d3e521')
})

/** `isSeen`: somebody looks at the phone, and no app lock covers it. */
async function startApp({ phoneNumber = '989121110001', isSeen = true } = {}) {
  vi.resetModules()
  const { useStore } = await import('@/store/device-store')
  const alarm = await import('./door-alarm')
  const { serverNowMs } = await import('@/core/session/server-clock')
  const push = await import('./push')
  const shown: string[] = []
  alarm.useDoorAlarm.subscribe(({ current }, before) => {
    if (!current || current === before.current) return
    shown.push(current.door)
    if (isSeen) alarm.useDoorAlarm.getState().noteSeen(current)
  })
  useStore.subscribe(({ serverDoor, modules }, before) => {
    if (serverDoor === before.serverDoor && modules === before.modules) return
    void alarm.showAlarms(() =>
      alarm.alarmsFromServer(serverDoor, modules, alarm.useDoorAlarm.getState().seen, serverNowMs()),
    )
  })
  push.registerPushRouting()
  await signInApp(home.server, phoneNumber)
  await useStore.getState().fetchAll()
  await push.registerForPush()
  async function poll() {
    await useStore.getState().pollDoors()
    await seconds(0)
  }
  return { store: useStore, serverNowMs, ...alarm, shown, poll }
}

describe.each([
  ['is right', 0],
  ['is an hour late', 3_600_000],
  ['is an hour ahead', -3_600_000],
])('on a phone whose clock %s', (_, aheadMs) => {
  beforeEach(() => {
    worldClock.aheadMs = aheadMs
  })

  test('an alarm shows once, by push and by the door, and not again after a restart', async () => {
    const app = await startApp()
    expect(await app.store.getState().setDoorArmed('4', true)).toBeUndefined()
    await app.poll()
    hub.setDoor({ open: true })
    await seconds(1)
    await app.poll()
    await seconds(10)
    await app.poll()
    expect(app.shown).toEqual(['Entrance'])

    const again = await startApp()
    await again.poll()
    expect(again.shown).toEqual([])
  })

  test('an alarm can be turned off that rings right after it was turned on', async () => {
    const app = await startApp()
    await seconds(0.9)
    await app.store.getState().setDoorArmed('4', true)
    hub.setDoor({ open: true })
    await app.poll()
    await app.store.getState().fetchAll()
    const { serverDoor, modules, activity } = app.store.getState()
    const [alarm] = app.alarmsFromServer(serverDoor, modules, {}, app.serverNowMs())
    const module = modules.find(({ deviceId }) => deviceId === alarm?.deviceId)
    expect(activity.some(({ settingsKind }) => settingsKind === 'armed')).toBe(true)
    expect(app.mayTurnOff(alarm!, module!, activity)).toBe(true)
  })

  test('an alarm whose notice opens the closed app shows once', async () => {
    const app = await startApp()
    await app.store.getState().setDoorArmed('4', true)
    phone.closeApp()
    hub.setDoor({ open: true })
    await seconds(20)
    phone.notices.press(phone.notices.listed[0]!.id)
    const opened = await startApp()
    await opened.poll()
    expect(opened.shown).toEqual(['Entrance'])
  })
})

test('an alarm that the app lock has covered shows again when the app starts anew', async () => {
  const app = await startApp({ isSeen: false })
  await app.store.getState().setDoorArmed('4', true)
  hub.setDoor({ open: true })
  await app.poll()
  expect(app.shown).toEqual(['Entrance'])
  const again = await startApp()
  await again.poll()
  expect(again.shown).toEqual(['Entrance'])
})

test('a notice raises no alarm for somebody else who has signed in since', async () => {
  const data = { kind: 'alarm', event: 'open', deviceId: 4, door: 'Entrance' }
  const arrive = async (phoneNumber: string) => {
    const { shown } = await startApp({ phoneNumber })
    phone.notices.arrive({ id: phoneNumber, title: 'Alarm', body: 'Entrance', data })
    await seconds(5)
    return shown
  }
  home.server.records.accounts.push({ ...home.server.records.accounts[0]!, id: 99, phone: '989129990099' })
  expect(await arrive('989129990099')).toEqual([])
  expect(await arrive('989121110001')).toEqual(['Entrance'])
})

test('a tapped notice leads to its page once, however often the phone tells of the tap', async () => {
  await startApp()
  const { router } = await import('expo-router')
  const opened = vi.spyOn(router, 'navigate')
  phone.notices.arrive({ id: 'invite', title: 'Sara', body: 'invites', data: { kind: 'invite' } })
  phone.notices.press('invite')
  phone.notices.repeatTap()
  expect(opened).toHaveBeenCalledTimes(1)
})

test('an open door can’t be armed, and the person learns why', async () => {
  const app = await startApp()
  hub.setDoor({ open: true })
  expect(await app.store.getState().setDoorArmed('4', true)).toBe('door_open')
  hub.setDoor({ open: false })
  const hours = [{ days: 127, start: 0, end: 1439 }]
  expect(await app.store.getState().setDoorArmHours('4', hours)).toBeUndefined()
  expect(app.store.getState().serverDoor).toMatchObject({ '40d3e521': { arm: { arm_hours: hours } } })
})

test.each([
  ['lets them through', ['notifications'], 'max', true],
  ['has their channel switched off', ['notifications'], 'none', false],
  ['has no channel for them yet', ['notifications'], null, true],
  ['lets no notices through', [], 'max', false],
] as const)('whether alarms reach a phone that %s', async (_, granted, importance, reach) => {
  const { ALARM_CHANNEL, alarmNotificationsOk, registerForPush } = await import('./push')
  if (importance) {
    await registerForPush()
    phone.notices.setImportance(ALARM_CHANNEL, importance)
  }
  phone.set({ granted: [...granted] })
  expect(await alarmNotificationsOk()).toBe(reach)
})

test.each([
  ['older', 0],
  ['newer', 1],
])('what ends the %s of two alarms leaves that of the other door', async (_, ended) => {
  vi.resetModules()
  const { useDoorAlarm } = await import('./door-alarm')
  const { show, dismiss } = useDoorAlarm.getState()
  const alarms = [
    { deviceId: 4, door: 'Entrance', at: Date.now() },
    { deviceId: 5, door: 'Gate', at: Date.now() + 1000 },
  ]
  for (const alarm of alarms) show(alarm)
  expect(useDoorAlarm.getState().current).toBe(alarms[1])
  dismiss(alarms[ended])
  expect(useDoorAlarm.getState().current).toBe(alarms[1 - ended])
  dismiss(alarms[1 - ended])
  expect(useDoorAlarm.getState().current).toBeNull()
})

const NOW = Date.parse('2026-03-01T10:00:00Z')

test.each([
  { seen: undefined, at: NOW, isNew: true },
  { seen: NOW - 4000, at: NOW, isNew: false },
  { seen: NOW - 6000, at: NOW, isNew: true },
  { seen: NOW + 3_600_000, at: NOW, isNew: true },
  { seen: NOW + 900, at: NOW, isNew: false },
])('after one seen at $seen an alarm is new: $isNew', async ({ seen, at, isNew }) => {
  const { isNewAlarm } = await import('./door-alarm')
  expect(isNewAlarm(seen === undefined ? {} : { 4: seen }, 4, at, NOW)).toBe(isNew)
})

test.each([
  [{ kind: 'alarm' }, '/(app)/(tabs)'],
  [{ type: 'access', event: 'revoked', house_id: 3 }, '/(app)/(tabs)'],
  [
    { kind: 'invite', house_id: 0 },
    { pathname: '/(app)/(tabs)/people', params: { house: '0' } },
  ],
  [{ kind: 'access', house_id: '' }, '/(app)/(tabs)/people'],
  [{ kind: 'fw-update' }, undefined],
  [{ kind: 'news' }, undefined],
])('a notice of %o leads to %o', async (data, route) => {
  const { pushRoute } = await import('./push')
  expect(pushRoute(data)).toEqual(route)
})
