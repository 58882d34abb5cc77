import { expect } from 'vitest'
import type { InstalledPhone } from '../../simulator/android/phone.ts'
import { LINK_TIMES } from '../../simulator/radio.ts'
import { pulses, signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

/** Somebody whose doors open by themselves is out of their reach. Answers the hub of the first one. */
async function beOut(phone: InstalledPhone) {
  await signIn(phone)
  phone.openLink('zemi://bluetooth-unlock')
  await phone.pass(1000)
  phone.press(/خودکار هنگام نزدیک شدن/)
  await phone.pass(500)
  phone.press(/ذخیره/)
  await phone.pass(2000)
  phone.pressBack()
  const hubs = [...phone.home.world.hubs.values()]
  for (const hub of hubs) hub.rssi = null
  return hubs[0]!
}

onPhone(
  'a phone that was looked at on the way opens the door by itself once it is taken out again',
  async phone => {
    const hub = await beOut(phone)
    phone.leaveApp()
    await phone.pass(600_000)
    phone.returnToApp()
    await phone.pass(15_000)
    phone.leaveApp()
    await phone.pass(60_000)
    hub.rssi = -50
    await phone.pass(5000)
    phone.returnToApp()
    await phone.pass(5000)
    expect(pulses(phone)).toHaveLength(1)
  },
)

onPhone('an update that starts while its owner is away opens no door', async phone => {
  const { server } = phone.home
  const hub = await beOut(phone)
  phone.offerUpdate()
  phone.leaveApp()
  // Long enough for the next time at the hub to be an arrival.
  await phone.pass(360_000)
  phone.returnToApp()
  await phone.pass(60_000)
  phone.leaveApp()
  await phone.pass(5000)
  expect(phone.reloads).toBe(1)

  const asked = server.requests.length
  hub.rssi = -50
  await phone.pass(60_000)
  expect(pulses(phone)).toEqual([])
  expect(server.requests.length - asked, 'requests in a minute away').toBeLessThan(10)

  await phone.pass(240_000)
  phone.returnToApp()
  await phone.pass(20_000)
  expect(pulses(phone), 'once its owner is back').toHaveLength(1)
})

onPhone('an update opens no door for somebody who leaves while it starts the app anew', async phone => {
  const hub = await beOut(phone)
  phone.leaveApp()
  await phone.pass(360_000)
  phone.endApp()

  phone.offerUpdate()
  // By then the app has asked for the reload, which has yet to come.
  setTimeout(phone.leaveApp, 500)
  await phone.open()
  expect(phone.reloads).toBe(1)
  await phone.pass(360_000)
  hub.rssi = -50
  await phone.pass(60_000)
  expect(pulses(phone)).toEqual([])
  phone.returnToApp()
  await phone.pass(5000)
  expect(pulses(phone), 'once its owner is back').toHaveLength(1)
})

for (const { back, after, touches } of [
  { back: 'before an update ends the app', after: 100, touches: 0 },
  { back: 'before it runs again, and touches it,', after: 400, touches: 1 },
])
  onPhone(`whoever comes back ${back} finds the doors open by themselves`, async phone => {
    const hub = await beOut(phone)
    phone.offerUpdate()
    phone.leaveApp()
    await phone.pass(360_000)
    phone.returnToApp()
    await phone.pass(10_000)
    phone.leaveApp()
    await phone.pass(after)
    phone.returnToApp()
    await phone.pass(5000)
    expect(phone.reloads).toBe(1)
    for (const button of phone.buttons().slice(0, touches)) phone.touch(button)
    hub.rssi = -50
    await phone.pass(5000)
    expect(pulses(phone)).toHaveLength(1)
  })

onPhone('an update at the start leaves no link to a hub, which would keep others out', async phone => {
  const { world } = phone.home
  // The app still connects when the update ends it.
  world.radio.times = LINK_TIMES.realistic
  await signIn(phone)
  phone.leaveApp()
  await phone.pass(60_000)
  phone.endApp()
  phone.offerUpdate()
  await phone.open()
  expect(phone.reloads).toBe(1)
  await phone.pass(5000)
  phone.leaveApp()
  await phone.pass(60_000)
  expect([...world.hubs.values()].filter(world.radio.isConnected)).toEqual([])
})

onPhone('an update that can’t start leaves a door without network to be opened', async phone => {
  await signIn(phone)
  phone.endApp()
  phone.offerUpdate({ isBroken: true })
  await phone.open()
  phone.loseNetwork()
  await phone.hold(/در ورودی|Entrance/)
  await phone.pass(4000)
  expect(pulses(phone)).toHaveLength(1)
})
