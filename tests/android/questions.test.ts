import { expect } from 'vitest'
import { signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

const SETTINGS_ALONE_HELP = /اجازهٔ بلوتوث را بدهید|Allow Bluetooth so/

onPhone('the first start asks for notices and for Bluetooth, and loses no answer', async phone => {
  await signIn(phone)
  expect([...phone.questions.granted]).toEqual(
    expect.arrayContaining(['android.permission.POST_NOTIFICATIONS', 'android.permission.BLUETOOTH_CONNECT']),
  )
  expect(phone.home.server.records.pushAddresses).toHaveLength(1)
})

onPhone('who leaves the first question with the back key can still be asked', async phone => {
  phone.questions.willAnswer('back')
  await signIn(phone)
  await phone.pass(5000)
  expect(phone.texts()).not.toContainEqual(expect.stringMatching(SETTINGS_ALONE_HELP))
})
