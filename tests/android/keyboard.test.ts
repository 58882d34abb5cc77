import { expect } from 'vitest'
import { signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

onPhone('whoever has looked for somebody reaches the lists of people with one tap', async phone => {
  await signIn(phone)
  phone.openLink('zemi://people')
  await phone.pass(2000)
  phone.type('Neda')
  await phone.pass(500)
  phone.press(/^(لیست جدید|New list)$/)
  await phone.pass(1000)
  expect(phone.texts()).toContainEqual(expect.stringMatching(/^(ایجاد|Create)$/))
})

onPhone('no keyboard lies over the calendar of an invitation', async phone => {
  await signIn(phone)
  phone.openLink('zemi://invite?house=1')
  await phone.pass(2000)
  phone.press(/^(مهمان|Guest)$/)
  await phone.pass(500)
  phone.press(/^(انتخاب دقیق تاریخ و ساعت|Pick exact date & time)/)
  await phone.pass(500)
  phone.type('0912', phone.fields().at(-1))
  await phone.pass(500)
  expect(phone.isKeyboardOpen()).toBe(true)
  phone.press(/^(انتخاب تاریخ|Pick a date)/)
  await phone.pass(1000)
  expect(phone.isKeyboardOpen()).toBe(false)
})
