import { expect } from 'vitest'
import type { InstalledPhone } from '../../simulator/android/phone.ts'
import { chooseLanguage, signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

/** What is said one after the other. */
const READ = {
  English: {
    tabs: ['Home', 'Activity', 'People', 'Settings'],
    tile: ['Parking · Door closed · Online', 'More options · Parking', 'Open · Parking'],
    facts: ['State, Door closed', 'Reach, Online'],
    dialog: ['Cancel', 'Sign out'],
  },
  فارسی: {
    tabs: ['خانه', 'فعالیت‌ها', 'افراد', 'تنظیمات'],
    tile: ['پارکینگ · در بسته است · آنلاین', 'گزینه‌های بیشتر · پارکینگ', 'باز کردن · پارکینگ'],
    facts: ['وضعیت, در بسته است', 'اتصال, آنلاین'],
    dialog: ['لغو', 'خروج از حساب'],
  },
}

for (const [language, { tabs, tile, facts, dialog }] of Object.entries(READ))
  onPhone(
    `a screen reader goes through a page as it is read, and says nothing twice: ${language}`,
    async phone => {
      await signIn(phone)
      await chooseLanguage(phone, language)
      hears(phone, tabs)

      await press(phone, dialog[1]!)
      hears(phone, dialog)
      await press(phone, dialog[0]!)

      await press(phone, tabs[0]!)
      hears(phone, tile)
      await press(phone, tile[1]!)
      hears(phone, facts)
    },
  )

async function press(phone: InstalledPhone, name: string) {
  phone.press(new RegExp(`^${name}$`))
  await phone.pass(1500)
}

function hears(phone: InstalledPhone, texts: string[]) {
  const heard = phone.heard()
  expect(heard.join('\n')).toContain(texts.join('\n'))
  expect(heard.filter((text, at) => text === heard[at - 1])).toEqual([])
}

onPhone('only a control that opens its door is said to', async phone => {
  await signIn(phone)
  await chooseLanguage(phone, 'English')
  await press(phone, 'Home')
  expect(phone.heard()).toContainEqual(expect.stringMatching(/^Open · Parking, Double tap to open/))
  phone.home.world.hub('50e5fa38').setDoor({ open: true })
  await phone.pass(5000)
  expect(phone.heard()).toContain('Close · Parking')
})
