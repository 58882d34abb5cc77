import { expect } from 'vitest'
import { LINK_TIMES } from '../../simulator/radio.ts'
import { press, pulses, signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

const ENTRANCE = /در ورودی|Entrance/
const PARKING = /پارکینگ|Parking/
const GARAGE = '50e5fa38'

onPhone("Home shows the family's doors", async phone => {
  await signIn(phone)
  const [house] = phone.home.server.records.houses
  expect(phone.texts()).toContain(house!.name)
  expect(phone.holds().length).toBeGreaterThanOrEqual(phone.home.world.hubs.size)
})

onPhone('a hold opens a door through the server', async phone => {
  phone.switchBluetoothOff()
  await signIn(phone)
  await phone.hold(ENTRANCE)
  await phone.pass(3000)
  expect(pulses(phone)).toHaveLength(1)
})

onPhone('a hold opens a door over BLE, without network', async phone => {
  await signIn(phone)
  phone.loseNetwork()
  await phone.pass(8000)
  await phone.hold(ENTRANCE)
  await phone.pass(3000)
  expect(pulses(phone)).toHaveLength(1)
})

onPhone('a hold is not held up by the hub of another door that is far away', async phone => {
  await signIn(phone)
  phone.loseNetwork()
  await phone.pass(8000)
  phone.home.world.hub(GARAGE).rssi = null
  await phone.pass(1000)
  await phone.hold(PARKING, 300)
  await phone.hold(ENTRANCE)
  await phone.pass(800)
  expect(pulses(phone)).toHaveLength(1)
})

onPhone('a command that waits on a dying link goes out over the next one', async phone => {
  await signIn(phone)
  phone.loseNetwork()
  phone.home.world.hub(GARAGE).rssi = null
  await phone.pass(8000)
  phone.silenceLinks()
  // By now the app has asked the hub for something, and the phone still waits for the answer.
  await phone.pass(2500)
  await phone.hold(ENTRANCE)
  await phone.pass(8000)
  expect(pulses(phone)).toHaveLength(1)
})

onPhone('a command that has waited in vain opens no door until somebody tries again', async phone => {
  await signIn(phone)
  phone.loseNetwork()
  phone.home.world.hub(GARAGE).rssi = null
  await phone.pass(8000)
  const { radio } = phone.home.world
  radio.times = { ...LINK_TIMES.none, request: 11_000 }
  // By now the app has asked the hub for something, and the command waits for its turn.
  await phone.pass(2500)
  await phone.hold(ENTRANCE)
  await phone.pass(15_000)
  radio.times = LINK_TIMES.none
  await phone.pass(60_000)
  expect(pulses(phone)).toHaveLength(0)
  expect(phone.texts()).toContainEqual(expect.stringMatching(/^(فرمان ارسال نشد|Command not sent)$/))
  await expect(phone.hold(ENTRANCE), 'a hold beside the dialog').rejects.toThrow('lies over')
  phone.press(/^(تلاش دوباره|Try again)$/)
  await phone.pass(5000)
  expect(pulses(phone)).toHaveLength(1)
})

onPhone('the test of a gate never closes it, also after its own remote has moved it', async phone => {
  const test = () => press(phone, /^(Open to test|باز کردن برای امتحان): (پارکینگ|Parking)/, 5000)
  await signIn(phone)
  const hub = phone.home.world.hub(GARAGE)
  const gate = hub.sensor.door
  phone.openLink('zemi://edit-device?id=5')
  await phone.pass(2000)
  gate.isOpen = true
  await phone.pass(2000)
  await test()
  expect(pulses(phone)).toHaveLength(0)
  gate.isOpen = false
  await phone.pass(2000)
  await test()
  expect(pulses(phone)).toHaveLength(1)
  await phone.pass(25_000)
  await test()
  expect(pulses(phone)).toHaveLength(1)
  hub.network.state = 0
  await phone.pass(200_000)
  await test()
  expect(pulses(phone), 'where the server can’t tell').toHaveLength(1)
  gate.isOpen = false
  await test()
  expect(pulses(phone)).toHaveLength(2)
})
