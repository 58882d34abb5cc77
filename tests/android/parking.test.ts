import { expect } from 'vitest'
import { newReceiver } from '../../simulator/server/parking.ts'
import { pulses, signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

const GARAGE = '50e5fa38'

/** What somebody presses to set up a receiver, and how often the gate's button is then pressed. */
const STEPS: [name: RegExp, presses?: number][] = [
  [/Model A/],
  [/^اتصال$/, 3],
  [/آماده‌ام/],
  [/^باز کردن در$/, 1],
  [/مطمئن نیستم/],
  [/^باز کردن در$/, 1],
  [/خیر باز نشد/],
  [/راهنمای اتصال/],
  [/^اتصال$/, 3],
  [/آماده‌ام/],
  [/^باز کردن در$/, 1],
  [/بله باز شد/],
  // Back where installers set up the gate.
  [/^پایان$/],
]

onPhone('a gate that opens by itself moves only for a press while it is set up', async phone => {
  const { world, server } = phone.home
  const garage = world.hub(GARAGE)
  for (const hub of world.hubs.values()) hub.rssi = null
  server.records.receivers.push(
    newReceiver({ slug: 'a', model_name: 'Model A' }),
    newReceiver({ slug: 'b', model_name: 'Model B' }),
  )
  let presses = 0
  /** Long after the last press its owner comes from afar to the closed gate. */
  async function comeNear(page: string) {
    garage.setDoor({ open: false })
    garage.rssi = -95
    await phone.pass(330_000)
    garage.rssi = -45
    await phone.pass(40_000)
    expect(pulses(phone), page).toHaveLength(presses)
  }

  await signIn(phone)
  phone.openLink('zemi://bluetooth-unlock')
  await phone.pass(1000)
  for (const choice of [/خودکار هنگام نزدیک شدن/, /^پارکینگ/, /ذخیره/]) {
    phone.press(choice)
    await phone.pass(2000)
  }
  for (const page of ['device-ready?id=5', 'edit-device?id=5', 'device-advanced?id=5', 'sensor?id=5']) {
    phone.openLink(`zemi://${page}`)
    await phone.pass(3000)
    await comeNear(page)
    garage.rssi = null
  }
  phone.openLink('zemi://pair-parking?id=5&endpoint=52')
  await phone.pass(3000)
  await comeNear('choosing the model')
  for (const [step, moves = 0] of STEPS) {
    phone.press(step)
    await phone.pass(8000)
    presses += moves
    await comeNear(`after ${step}`)
  }
})
