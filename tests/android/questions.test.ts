import { expect } from 'vitest'
import { signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

const SETTINGS_ALONE_HELP = /اجازهٔ بلوتوث را بدهید|Allow Bluetooth so/

onPhone('at the first start one question waits for the other', async phone => {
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
