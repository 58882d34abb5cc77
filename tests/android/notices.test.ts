import { expect } from 'vitest'
import { spoken } from '../../simulator/android/views.ts'
import { worldTime } from '../../simulator/clock.ts'
import { newAccount } from '../../simulator/server/accounts.ts'
import { type Arming, NOT_ARMED } from '../../simulator/server/arming.ts'
import { personAt } from '../../simulator/server/ask.ts'
import { ownerGrant } from '../../simulator/server/devices.ts'
import { logEvent } from '../../simulator/server/events.ts'
import { notify } from '../../simulator/server/push.ts'
import { chooseLanguage, press, signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

const SARA = 1
const CHANGE = {
  title: 'Zemi',
  body: 'Neda has joined',
  channel: 'default',
  data: { kind: 'access', house_id: 1 },
}

onPhone('a push is shown, and a tap on it leads to its page', async phone => {
  await signIn(phone)
  notify(phone.home.server, [SARA], 'access', CHANGE)
  await phone.pass(1000)
  const [id] = phone.notices.shown.keys()
  phone.notices.tap(id!)
  await phone.pass(2000)
  const chosen = phone.buttons().filter(({ props }) => props.accessibilityState?.selected)
  expect(chosen.map(spoken)).toContainEqual(expect.stringMatching(/^(افراد|People)$/))
})

onPhone('yesterday’s notices go when somebody has used the app, but for the last alarms', async phone => {
  async function push(body: string, data: object = CHANGE.data) {
    notify(phone.home.server, [SARA], 'alarm', { title: 'Zemi', body, data: { ...data } })
    await phone.pass(1000)
  }
  const alarm = { kind: 'alarm', event: 'open', deviceId: 4 }
  await signIn(phone)
  phone.leaveApp()
  for (const body of '12345') await push(body, alarm)
  phone.returnToApp()
  // Whoever comes home sees the alarm that is still on, not the earlier ones.
  await push('6', alarm)
  await push('yesterday')
  const { shown } = phone.notices
  for (const notice of shown.values()) notice.date -= 24 * 3_600_000
  await push('today')
  phone.leaveApp()
  await phone.pass(1000)
  const listed = [...shown.values()].map(({ request }) => request.content.body)
  expect(listed).toEqual(['2', '3', '4', '5', '6', 'today'])
})

onPhone('the notice of a door that somebody is given leads to its house', async phone => {
  const { server } = phone.home
  const { id } = newAccount(server, { phone: '989123334455', first_name: 'Omid' })
  const members = [{ account: id, role: 'owner' as const, can_invite_members: true }]
  server.records.houses.push({ id: 90, name: 'Villa', address: '', members })
  Object.assign(server.records.devices[1]!, { house: 90, grants: [ownerGrant(id)] })
  await signIn(phone, '09123334455')
  await chooseLanguage(phone, 'English')
  const sara = await personAt(server, '989121110001')
  await sara.send('POST', '/devices/4/access/', { user_id: id, role: 'user' })
  await phone.pass(5000)
  const shown = () => phone.heard().find(words => words.startsWith('Your houses'))
  await press(phone, /^Home$/)
  expect(shown()).toBe('Your houses: Villa')
  phone.openLink('zemi://notifications')
  await phone.pass(2500)
  await press(phone, /gave you access/)
  expect(shown()).toBe('Your houses: Yas Alley')
})

onPhone('whoever has refused notices can allow them where they choose theirs', async phone => {
  phone.questions.willAnswer('refuse')
  await signIn(phone)
  await chooseLanguage(phone, 'English')
  phone.openLink('zemi://notif-settings')
  await phone.pass(2000)
  phone.questions.willAnswer('allow')
  await press(phone, /^Allow Zemi's notifications/, 6000)
  expect(phone.texts().join()).not.toContain("Allow Zemi's notifications")
  notify(phone.home.server, [SARA], 'access', CHANGE)
  await phone.pass(1000)
  expect(phone.notices.shown.size).toBe(1)
})

onPhone('a push token that comes late is registered when its owner comes back', async phone => {
  phone.blockPushService()
  await signIn(phone)
  await phone.pass(60_000)
  expect(phone.home.server.records.pushAddresses).toEqual([])
  phone.bringPushToken()
  phone.leaveApp()
  await phone.pass(1000)
  phone.returnToApp()
  await phone.pass(5000)
  expect(phone.home.server.records.pushAddresses).toHaveLength(1)
})

onPhone(
  'a phone that reaches the server only without its VPN, and the push service only with it, gets notices',
  async phone => {
    const { server } = phone.home
    server.disturb('POST /notifications/register/', 'lose', 2)
    await signIn(phone)
    phone.endApp()
    expect(server.records.pushAddresses).toEqual([])
    phone.blockPushService()
    await phone.open()
    await phone.pass(2000)
    expect(server.records.pushAddresses).toHaveLength(1)
  },
)

onPhone('whoever arms a door is told that no alarm can reach this phone', async phone => {
  phone.blockPushService()
  await signIn(phone)
  await chooseLanguage(phone, 'English')
  phone.openLink('zemi://')
  await phone.pass(3000)
  phone.press(/^Entrance/)
  await phone.pass(1500)
  phone.press(/^Door alarm/)
  await phone.pass(1000)
  expect(phone.texts().join('\n')).toMatch(
    /can't reach this phone right now.*Until every item has a green check/s,
  )
})

const ALARMS: Record<string, Partial<Arming>> = {
  'that somebody else has armed': { armed: true },
  'with alarm hours': { hours: [{ days: 127, start: 1380, end: 420 }] },
}
for (const [whose, alarm] of Object.entries(ALARMS))
  onPhone(`whoever refuses notices reads at a door ${whose} what its alarm needs`, async phone => {
    phone.questions.willAnswer('refuse')
    phone.home.server.records.arming.set(4, { ...NOT_ARMED, ...alarm })
    await signIn(phone, '09121110002')
    await chooseLanguage(phone, 'English')
    phone.openLink('zemi://')
    await phone.pass(3000)
    phone.press(/^Entrance/)
    await phone.pass(1500)
    expect(phone.texts()).toContainEqual(expect.stringMatching(/^Allow Zemi's notifications/))
  })

onPhone(
  'a phone that gets alarms says so also where a later run can’t reach the push service',
  async phone => {
    phone.home.server.records.arming.set(4, { ...NOT_ARMED, armed: true })
    await signIn(phone)
    await chooseLanguage(phone, 'English')
    phone.endApp()
    phone.blockPushService()
    await phone.open()
    phone.press(/^Entrance/)
    await phone.pass(8000)
    expect(phone.texts()).toContainEqual(expect.stringMatching(/^On\. If the door opens/))
    expect(phone.texts()).not.toContainEqual(expect.stringMatching(/can't reach this phone/))
  },
)

onPhone('an old alarm can’t turn off the one that was armed since', async phone => {
  const { server } = phone.home
  const canDisarm = () => phone.texts().includes('Turn off the alarm')
  await signIn(phone)
  await chooseLanguage(phone, 'English')
  const alarmAt = new Date(worldTime() - 3_600_000).toISOString()
  const data = { kind: 'alarm', event: 'open', deviceId: 4, door: 'Entrance', alarmAt }
  notify(server, [SARA], 'alarm', { title: 'Door alarm', body: 'Entrance opened.', data })
  await phone.pass(3000)
  expect(canDisarm()).toBe(true)

  phone.leaveApp()
  const event_data = { changed: { door_armed: [false, true] } }
  logEvent(server, null, { event_type: 'settings_changed', event_data, device: 4, endpoint: 41 })
  await phone.pass(60_000)
  phone.returnToApp()
  await phone.pass(3000)
  expect(phone.texts()).toContain('Seen')
  expect(canDisarm()).toBe(false)
})

onPhone('the alarm of a door that a guest may not open is none that they can turn off', async phone => {
  const { server, world } = phone.home
  const hub = server.records.devices.find(({ id }) => id === 5)!
  hub.sensor_endpoint = hub.endpoints[0]!.id
  await signIn(phone, '09121110003')
  await chooseLanguage(phone, 'English')
  server.records.arming.set(5, { ...NOT_ARMED, armed: true })
  world.hub('50e5fa38').setDoor({ open: true })
  await phone.pass(5000)
  expect(phone.texts()).toContain('Flat opened.')
  expect(phone.texts()).not.toContain('Turn off the alarm')
})
