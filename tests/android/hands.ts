import { expect } from 'vitest'
import type { InstalledPhone } from '../../simulator/android/phone.ts'

const NEXT = /^(ادامه|Continue)$/
/** The simulated family's first person. */
const SARA = '09121110001'

export async function signIn(phone: InstalledPhone, number = SARA) {
  await phone.open()
  phone.type(number)
  await phone.pass(300)
  phone.press(NEXT)
  await phone.pass(2000)
  const code = /\d{4,}/.exec(phone.sms.at(-1) ?? '')?.[0]
  expect(code, 'a code in the last SMS').toBeDefined()
  phone.type(code!)
  await phone.pass(6000)
}

/** Presses a control, and lets the page do what comes of that. */
export async function press(phone: InstalledPhone, name: RegExp, ms = 2500) {
  phone.press(name)
  await phone.pass(ms)
}

/** What the relays of the hubs have done. */
export const pulses = ({ home }: InstalledPhone) => [...home.world.hubs.values()].flatMap(hub => hub.pulses)

export async function chooseLanguage(phone: InstalledPhone, name: string) {
  phone.openLink('zemi://profile')
  await phone.pass(2000)
  phone.press(new RegExp(`^${name}$`))
  await phone.pass(1500)
}
