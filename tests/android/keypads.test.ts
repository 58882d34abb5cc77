import { expect } from 'vitest'
import type { InstalledPhone } from '../../simulator/android/phone.ts'
import { Keypad } from '../../simulator/keypad.ts'
import { signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

const HUB = '50e5fa38'

/** A keypad with the code 246813; its page is in front. */
async function addKeypad(phone: InstalledPhone) {
  const { world } = phone.home
  const keypad = world.add(new Keypad(world.hubs))
  await signIn(phone)
  phone.openLink('zemi://add-keypad?id=5')
  await phone.pass(4000)
  phone.press(/^(افزودن|Add): /)
  await phone.pass(1000)
  phone.press(/^(افزودن کی‌پد|Add keypad)$/)
  await phone.pass(4000)
  keypad.type(`A${phone.texts().find(text => /^\d{6}$/.test(text))}`)
  phone.press(/^(کد را وارد کردم|I’ve typed it)$/)
  await phone.pass(5000)

  phone.press(/^(افزودن رمز|Add a code)$/)
  await phone.pass(1000)
  phone.type('۲۴۶۸-۱۳')
  await phone.pass(300)
  phone.press(/^(ذخیره|Save)$/)
  await phone.pass(8000)
  return keypad
}

onPhone('a keypad is added, and beside a hub without network its new code opens the door', async phone => {
  phone.home.world.hub(HUB).network.state = 2
  const keypad = await addKeypad(phone)
  expect(keypad.type('246813')).toBe('opened')
})

onPhone(
  'whoever removes a code from afar is told that a hub which has lost its network still takes it',
  async phone => {
    const keypad = await addKeypad(phone)
    const hub = phone.home.world.hub(HUB)
    hub.network.state = 2
    hub.rssi = null
    await phone.pass(180_000)
    phone.press(/^(حذف|Remove): /)
    await phone.pass(1000)
    phone.press(/^(حذف|Remove)$/)
    await phone.pass(2000)
    expect(phone.texts()).toContainEqual(expect.stringMatching(/It stops working once|این رمز از کار می‌افتد/))
    await phone.pass(1000)
    expect(phone.texts()).toContainEqual(
      expect.stringMatching(/Until then it accepts the previous codes|رمزهای قبلی را می‌پذیرد/),
    )
    expect(keypad.type('246813')).toBe('opened')
  },
)

onPhone('the page of a keypad doesn’t ask for Bluetooth by itself', async phone => {
  const { server, world } = phone.home
  const keypad = { id: 1, device: 5, public_key: '04', label: '', fw_version: 4 }
  server.records.keypads.push({ ...keypad, acked_version: null, trusted: true, enrol_code: '' })
  server.records.keypadReleases.set(5, 0)
  world.hub(HUB).network.state = 2
  phone.questions.willAnswer('back')
  await signIn(phone)
  phone.openLink('zemi://keypad?id=5&keypad=1')
  phone.questions.willAnswer('allow')
  await phone.pass(200_000)
  expect([...phone.questions.granted]).toEqual([])
  expect(phone.texts()).toContainEqual(
    expect.stringMatching(/Until then it accepts the previous codes|رمزهای قبلی را می‌پذیرد/),
  )
})
