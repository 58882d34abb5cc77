import { expect } from 'vitest'
import type { InstalledPhone } from '../../simulator/android/phone.ts'
import { spoken } from '../../simulator/android/views.ts'
import { hands } from '../../simulator/hands.ts'
import { newAccount } from '../../simulator/server/accounts.ts'
import { NOT_ARMED } from '../../simulator/server/arming.ts'
import { personAt } from '../../simulator/server/ask.ts'
import { newGrant } from '../../simulator/server/devices.ts'
import { chooseLanguage, press, signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

async function open(phone: InstalledPhone, page: string, ...presses: RegExp[]) {
  phone.openLink(`zemi://${page}`)
  await phone.pass(2500)
  for (const name of presses) await press(phone, name)
}

const chosen = (phone: InstalledPhone) =>
  phone
    .buttons()
    .filter(({ props }) => props.accessibilityState?.selected)
    .map(spoken)

/** Something changes while the phone lies in a pocket, with the page left open. */
async function meanwhile(phone: InstalledPhone, change: () => void) {
  phone.leaveApp()
  await phone.pass(60_000)
  change()
  phone.returnToApp()
  await phone.pass(5000)
}

onPhone('whoever joins a list gets the doors that its owner has chosen on another phone', async phone => {
  const { devices, peopleNotes } = phone.home.server.records
  const notes = (...doorIds: string[]) => ({ lists: [{ id: 'a', name: 'Guests', memberIds: [], doorIds }] })
  peopleNotes.set(1, notes('4', '5'))
  await signIn(phone)
  await open(phone, 'list/a')
  await meanwhile(phone, () => peopleNotes.set(1, notes('5')))
  for (const name of [/^Neda/, /^ذخیره$/]) await press(phone, name, 5000)
  expect(devices[0]!.grants.map(({ account }) => account)).toEqual([1, 2])
  expect(peopleNotes.get(1)).toMatchObject({ lists: [{ memberIds: ['3'], doorIds: ['5'] }] })
})

onPhone('whoever was removed gets no list’s doors when they come back for another one', async phone => {
  const { devices, peopleNotes } = phone.home.server.records
  hands.addScene(phone.home, 'second house')
  const villa = devices.find(({ house }) => house !== 1)!
  villa.grants.push(newGrant(2, {}))
  const notes = (...tenants: string[]) => ({
    lists: [
      { id: 'a', name: 'Tenants', memberIds: tenants, doorIds: ['4', '5'] },
      { id: 'b', name: 'Garden', memberIds: ['2'], doorIds: ['4', String(villa.id)] },
    ],
  })
  peopleNotes.set(1, notes('3'))
  await signIn(phone)
  await chooseLanguage(phone, 'English')
  for (const person of [2, 3])
    await open(phone, `user/${person}?house=1`, /^Remove from my doors$/, /^Remove$/)
  await meanwhile(phone, () => devices[1]!.grants.push(newGrant(3, { can_control_door: false })))
  await open(phone, 'list/a', /^Save$/)
  expect(devices[0]!.grants.map(({ account }) => account)).toEqual([1])
  expect(peopleNotes.get(1)).toMatchObject(notes())
})

onPhone('whoever removes a person reads who stays of those whom that one has let in', async phone => {
  phone.home.server.records.devices[1]!.grants[2]!.granted_by = 2
  await signIn(phone)
  await chooseLanguage(phone, 'English')
  await open(phone, 'user/2?house=1', /^Remove from my doors$/)
  expect(phone.texts().join()).toContain('People they let in keep their access: Neda Karimi')
})

onPhone('an owner is told when a guest has taken the hours of the door alarm away', async phone => {
  const neda = await personAt(phone.home.server, '989121110003')
  await neda.send('POST', '/devices/5/door-arm-hours/', { hours: [] })
  await signIn(phone)
  await chooseLanguage(phone, 'English')
  await open(phone, 'notifications')
  expect(phone.texts()).toContain("Neda Karimi changed Parking's settings")
})

onPhone(
  'whoever gets a hub with its sensor can say that this hangs where the app takes it to',
  async phone => {
    const [building] = phone.home.server.records.devices
    building!.sensor_endpoint = null
    await signIn(phone)
    await chooseLanguage(phone, 'English')
    await open(phone, 'sensor?id=4', /^Entrance$/, /^Save$/)
    expect(building!.sensor_endpoint).toBe(41)
  },
)

onPhone('a form that was left open and untouched saves what another owner has set since', async phone => {
  const { arming, devices } = phone.home.server.records
  hands.addScene(phone.home, 'gate that closes by itself')
  await signIn(phone)
  await chooseLanguage(phone, 'English')

  await open(phone, 'user/3?house=1', /^Extend$/)
  const guest = devices[1]!.grants[2]!
  const valid_until = new Date(Date.now() + 86_400_000).toISOString()
  await meanwhile(phone, () => Object.assign(guest, { valid_until }))
  await press(phone, /^Save$/)
  expect(guest.valid_until).toBe(valid_until)
  await press(phone, /^Extend$/)
  await meanwhile(phone, () => Object.assign(guest, { valid_until: null }))
  expect(phone.texts().filter(text => /^Access ends/.test(text))).toEqual([])

  await open(phone, '', /^Entrance/, /^Set alarm hours$/)
  const hours = [{ days: 127, start: 60, end: 300 }]
  await meanwhile(phone, () => arming.set(4, { ...NOT_ARMED, hours }))
  await press(phone, /^Save$/)
  expect(arming.get(4)?.hours).toEqual(hours)

  await open(phone, 'door-auto-close')
  const gate = devices[2]!.endpoints[0]!
  await meanwhile(phone, () => Object.assign(gate.auto_close!, { secs: 300 }))
  for (const name of [/^Next$/, /^Save$/]) await press(phone, name)
  expect(gate.auto_close?.secs).toBe(300)
})

onPhone('a new hub stays meant for its owner’s house while somebody else shares theirs', async phone => {
  const { server } = phone.home
  const { id } = newAccount(server, { phone: '989123334455', first_name: 'Omid' })
  await (await personAt(server, '989123334455')).send('POST', '/houses/', { name: 'Villa' })
  await phone.pass(61_000)
  await signIn(phone, '09123334455')
  await open(phone, 'add-device', /^زیمی هاب/)
  const sara = await personAt(server, '989121110001')
  await sara.send('POST', '/devices/4/access/', { user_id: id, role: 'user' })
  await phone.pass(5000)
  expect(chosen(phone)).toEqual(['Villa'])
})

onPhone('a new hub stays meant for an empty house while the hubs of another one load', async phone => {
  const { server } = phone.home
  const members = [{ account: 1, role: 'owner' as const, can_invite_members: true }]
  server.records.houses.unshift({ id: 90, name: 'Villa', address: '', members })
  const answer = server.hold('GET /devices/')
  await signIn(phone)
  await open(phone, 'add-device', /^زیمی هاب/)
  answer()
  await phone.pass(5000)
  expect(chosen(phone)).toEqual(['Villa'])
})

onPhone('whoever has lost the house that Home shows reads so as another one takes its place', async phone => {
  const { server } = phone.home
  await (await personAt(server, '989121110002')).send('POST', '/houses/', { name: 'Villa' })
  await phone.pass(61_000)
  await signIn(phone, '09121110002')
  await chooseLanguage(phone, 'English')
  const sara = await personAt(server, '989121110001')
  for (const hub of [4, 5]) await sara.send('DELETE', `/devices/${hub}/access/2/`)
  await phone.pass(2000)
  expect(phone.texts()).toContain('You are no longer a member of Yas Alley')
})

async function invite(phone: InstalledPhone, who: string, at: string) {
  await open(phone, 'invite', /^Entrance/)
  const [name, number] = phone.fields()
  phone.type(who, name)
  phone.type(at, number)
  await phone.pass(300)
  await press(phone, /^Send invite$/)
}

onPhone('only people who may renew somebody’s access are offered to', async phone => {
  const { grants } = phone.home.server.records.devices[1]!
  grants[2]!.valid_until = new Date(Date.now() - 3_600_000).toISOString()
  for (const [number, isOffered] of [
    ['09121110001', true],
    ['09121110002', false],
  ] as const) {
    await signIn(phone, number)
    await chooseLanguage(phone, 'English')
    await open(phone, 'people')
    expect(phone.texts()).toContain('Neda Karimi')
    expect(phone.texts().includes('Renew')).toBe(isOffered)
    await open(phone, 'profile', /^Sign out/, /^Sign out$/)
    await phone.pass(61_000)
  }
})

onPhone('an invitation by a resident’s number asks before his access gets an end', async phone => {
  await signIn(phone)
  await chooseLanguage(phone, 'English')
  await invite(phone, 'Ali', '0912 111 0002')
  expect(phone.texts().join()).toContain('Reza Amini was already given access to Entrance with this number.')
  const resident = phone.home.server.records.devices[0]!.grants[1]!
  expect(resident.valid_until).toBeNull()
  await press(phone, /^Send invite$/)
  expect(phone.texts()).toContain('Reza Amini already has an account — access is active now.')

  // Also where the people come later than the doors, which the phone has kept.
  phone.endApp()
  const answer = phone.home.server.hold('GET /devices/')
  await phone.open({ link: 'zemi://invite' })
  await invite(phone, 'Ali', '0912 111 0002')
  answer()
  await phone.pass(1000)
  expect(phone.texts().join()).toContain('Reza Amini was already given access')
})

onPhone('an invitation asks also before it takes the place of one that still waits', async phone => {
  await signIn(phone)
  await chooseLanguage(phone, 'English')
  await invite(phone, 'Maryam', '0912 555 0001')
  await press(phone, /^Done$/)
  await invite(phone, 'Ali', '0912 555 0001')
  expect(phone.texts().join()).toContain('Maryam was already given access to Entrance with this number.')
  expect(phone.home.server.records.invites).toHaveLength(1)
})

onPhone('nobody makes a guest’s access permanent by a slip of the finger beside “Save”', async phone => {
  const guest = phone.home.server.records.devices[1]!.grants[2]!
  await signIn(phone)
  await chooseLanguage(phone, 'English')
  await open(phone, 'user/3?house=1', /^Extend$/, /^Make permanent$/)
  expect(guest.valid_until).not.toBeNull()
  await press(phone, /^Make permanent$/)
  expect(guest.valid_until).toBeNull()
})

onPhone('a guest whose door is given back while it is still being taken gets no other doors', async phone => {
  const { server } = phone.home
  const [, garage] = server.records.devices
  const before = structuredClone(garage!.grants[2]!)
  await signIn(phone)
  await chooseLanguage(phone, 'English')
  const answer = server.hold('DELETE /devices/5/access/3/')
  await open(phone, 'user/3?house=1', /^Parking$/, /^Confirm$/)
  phone.pressBack()
  await open(phone, 'user/3?house=1', /^Parking$/, /^Confirm$/)
  answer()
  await phone.pass(5000)
  const { can_control_door, hours, valid_until } = before
  expect(garage!.grants[2]).toMatchObject({ can_control_door, hours, valid_until })
})
