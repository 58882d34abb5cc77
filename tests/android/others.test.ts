import { expect } from 'vitest'
import type { InstalledPhone } from '../../simulator/android/phone.ts'
import { signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

/** Something changes while the phone lies in a pocket, with the page left open. */
async function meanwhile(phone: InstalledPhone, change: () => void) {
  phone.leaveApp()
  await phone.pass(60_000)
  change()
  phone.returnToApp()
  await phone.pass(5000)
}

onPhone('who joins a list gets the doors that its owner has chosen on another phone', async phone => {
  const { devices, peopleNotes } = phone.home.server.records
  const notes = (...doorIds: string[]) => ({ lists: [{ id: 'a', name: 'Guests', memberIds: [], doorIds }] })
  peopleNotes.set(1, notes('4', '5'))
  await signIn(phone)
  phone.openLink('zemi://list/a')
  await phone.pass(2500)
  await meanwhile(phone, () => peopleNotes.set(1, notes('5')))
  for (const name of [/^Neda/, /^ذخیره$/]) {
    phone.press(name)
    await phone.pass(5000)
  }
  expect(devices[0]!.grants.map(({ account }) => account)).toEqual([1, 2])
  expect(peopleNotes.get(1)).toMatchObject({ lists: [{ memberIds: ['3'], doorIds: ['5'] }] })
})
