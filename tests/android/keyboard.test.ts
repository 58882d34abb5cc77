import { expect } from 'vitest'
import { signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

onPhone('who has looked for somebody reaches the lists of people with one tap', async phone => {
  await signIn(phone)
  phone.openLink('zemi://people')
  await phone.pass(2000)
  phone.type('Neda')
  await phone.pass(500)
  phone.press(/^(لیست جدید|New list)$/)
  await phone.pass(1000)
  expect(phone.texts()).toContainEqual(expect.stringMatching(/^(ایجاد|Create)$/))
})
