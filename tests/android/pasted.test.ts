import { expect } from 'vitest'
import { onPhone } from './on-phone.ts'

onPhone('a password signs in that was pasted with the end of its line', async phone => {
  const { accounts } = phone.home.server.records
  accounts.find(account => account.phone === '989121110001')!.password = 'yas alley 12'
  await phone.open({ link: 'zemi://login' })
  phone.type('09121110001')
  await phone.pass(300)
  phone.type('yas alley 12\n', phone.fields()[1])
  await phone.pass(300)
  phone.press(/^(ورود|Log in)$/)
  await phone.pass(6000)
  expect(phone.texts()).toContain('Yas Alley')
})
