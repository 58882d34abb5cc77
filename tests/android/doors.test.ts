import { expect } from 'vitest'
import { spoken } from '../../simulator/android/views.ts'
import { pulses, signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

const ENTRANCE = /در ورودی|Entrance/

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

onPhone('a notice is shown, and a tap on it leads to its page', async phone => {
  await signIn(phone)
  phone.notices.arrive({ title: 'Zemi', body: 'Neda has joined', data: { kind: 'access', house_id: 1 } })
  await phone.pass(1000)
  const [id] = phone.notices.shown.keys()
  phone.notices.tap(id!)
  await phone.pass(2000)
  const chosen = phone.buttons().filter(({ props }) => props.accessibilityState?.selected)
  expect(chosen.map(spoken)).toContainEqual(expect.stringMatching(/^(افراد|People)$/))
})
