import { expect } from 'vitest'
import type { InstalledPhone } from '../../simulator/android/phone.ts'
import { hands } from '../../simulator/hands.ts'
import { Keypad } from '../../simulator/keypad.ts'
import { chooseLanguage, signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

/** What a person taps or types, and is told by itself afterwards: the beginning of each text, in both languages. */
type Step = ['tap' | 'told', english: string, persian: string] | ['type', text: string]

const ADD_HUB: Step[] = [
  ['tap', 'Home', 'خانه'],
  ['tap', 'Add', 'افزودن'],
  ['tap', 'Add a device', 'افزودن دستگاه'],
  ['tap', 'Zemi Hub', 'زیمی هاب'],
  ['tap', 'Continue', 'ادامه'],
  ['told', 'Looking for nearby Zemi Hubs', 'در حال جستجوی زیمی هاب'],
  ['told', 'Zemi Hubs near you', 'زیمی هاب‌های نزدیک شما'],
  ['tap', 'Add: Zemi', 'افزودن: Zemi'],
  ['told', 'Which doors', 'این زیمی هاب کدام درها'],
  ['tap', 'Entrance door', 'در ورودی'],
  ['tap', 'Add Zemi Hub', 'افزودن زیمی هاب'],
  ['told', 'Device added', 'دستگاه اضافه شد'],
  ['tap', 'Open to test', 'باز کردن برای امتحان'],
  ['told', 'Did the door open?', 'در باز شد؟'],
  ['tap', 'Yes', 'بله'],
  ['told', 'Works', 'کار می‌کند'],

  ['tap', 'Connect to Wi‑Fi', 'اتصال به وای‌فای'],
  ['tap', 'Understood', 'متوجه شدم'],
  ['tap', 'Yas-Home', 'Yas-Home'],
  ['told', 'Password', 'وارد کردن رمز'],
  ['type', 'wrong-pass'],
  ['tap', 'Save and connect', 'ذخیره و اتصال'],
  ['told', 'Joining Wi-Fi', 'اتصال زیمی هاب به وای‌فای'],
  ['told', "The Wi-Fi password didn't work", 'رمز وای‌فای اشتباه است'],
  ['tap', 'Enter password', 'وارد کردن دوبارهٔ رمز'],
  ['told', 'Password', 'وارد کردن رمز'],
  ['type', 'yas-alley-12'],
  ['tap', 'Save and connect', 'ذخیره و اتصال'],
  ['told', 'Joining Wi-Fi', 'اتصال زیمی هاب به وای‌فای'],
  ['told', 'Connected', 'زیمی هاب به اینترنت وصل شد'],
]

const ADD_KEYPAD: Step[] = [
  ['tap', 'My devices', 'دستگاه‌های من'],
  ['tap', 'Flat · Parking', 'Flat · پارکینگ'],
  ['tap', 'Advanced settings', 'تنظیمات پیشرفته'],
  ['tap', 'Add a keypad', 'افزودن کی‌پد'],
  ['told', 'Keypads near you', 'کی‌پدهای نزدیک شما'],
  ['tap', 'Add: Keypad', 'افزودن: کی‌پد'],
  ['tap', 'Add keypad', 'افزودن کی‌پد'],
  ['told', 'Type this code on the keypad', 'این کد را روی کی‌پد وارد کنید'],
]

const ADD_CODE: Step[] = [
  ['tap', 'I’ve typed it', 'کد را وارد کردم'],
  ['told', 'Keypad added', 'کی‌پد افزوده شد'],
  ['tap', 'Add a code', 'افزودن رمز'],
  ['type', '246813'],
  ['tap', 'Save', 'ذخیره'],
  ['told', 'Code saved', 'رمز ذخیره شد'],
]

async function byEar(phone: InstalledPhone, steps: Step[], language: number) {
  let news: string[] = []
  for (const [what, ...words] of steps) {
    const text = words[language] ?? words[0]
    if (what === 'told') {
      const at = news.findIndex(said => said.startsWith(text))
      expect(at, `${text} in ${news.join(' | ')}`).not.toBe(-1)
      news = news.slice(at + 1)
      continue
    }
    if (what === 'tap') phone.tap(text)
    else phone.type(text)
    await phone.pass(20_000)
    news = phone.news()
    expect(news, 'said once').toEqual([...new Set(news)])
  }
}

for (const [language, name] of ['English', 'فارسی'].entries()) {
  onPhone(`somebody who can’t see the screen adds a hub with its Wi-Fi: ${name}`, async phone => {
    const hub = phone.home.world.hub(hands.bring(phone.home, 'a new hub')!)
    await signIn(phone)
    await chooseLanguage(phone, name)
    await byEar(phone, ADD_HUB, language)
    expect(hub.network.state).toBe(3)
  })

  onPhone(`somebody who can’t see the screen adds a keypad with a code: ${name}`, async phone => {
    const { world } = phone.home
    const keypad = world.add(new Keypad(world.hubs))
    await signIn(phone)
    await chooseLanguage(phone, name)
    await byEar(phone, ADD_KEYPAD, language)
    const code = phone.heard().find(text => /^\d( \d){5}$/.test(text))
    keypad.type(`A${code?.replaceAll(' ', '')}`)
    await byEar(phone, ADD_CODE, language)
    expect(keypad.type('246813')).toBe('opened')
  })
}

onPhone('whoever can’t see the screen is told each time why a door has to wait', async phone => {
  const press = async (name: string) => {
    phone.news()
    phone.tap(name)
    await phone.pass(3000)
    return phone.news().join()
  }
  await signIn(phone)
  await chooseLanguage(phone, 'English')
  phone.tap('Home')
  await phone.pass(3000)
  phone.home.server.disturb('POST /devices/4/control/', 'lose answer')
  expect(await press('Hold to unlock Entrance')).toContain('may already have opened')
  for (const _ of [1, 2]) expect(await press('Hold to unlock Entrance')).toContain('still running')

  hands.addScene(phone.home, 'older hubs')
  await phone.pass(10_000)
  // Without Wi-Fi, so that only Bluetooth leads there.
  expect(await press('Hold to unlock Back door')).toContain('Command sent')
  for (const _ of [1, 2]) expect(await press('Hold to unlock Back door')).toContain('Please wait')
})
