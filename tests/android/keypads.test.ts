import { expect } from 'vitest'
import { Keypad } from '../../simulator/keypad.ts'
import { signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

onPhone('a keypad is added, and opens the door with a code', async phone => {
  const { world } = phone.home
  world.hub('50e5fa38').network.state = 2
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
  await phone.pass(3000)
  phone.press(/^(به‌روزرسانی زیمی هاب|Update the Zemi Hub)$/)
  await phone.pass(5000)
  expect(keypad.type('246813')).toBe('opened')
})
