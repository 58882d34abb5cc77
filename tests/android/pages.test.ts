import { globSync } from 'node:fs'
import { expect } from 'vitest'
import type { InstalledPhone } from '../../simulator/android/phone.ts'
import { spoken } from '../../simulator/android/views.ts'
import { signIn } from './hands.ts'
import { onPhone } from './on-phone.ts'

/**
 * Every page of the signed-in app is opened and pressed at random. Its address tells of the garage's hub; a page that
 * wants something else has a line here.
 */
const QUERY = 'id=5&house=1&door=52&endpoint=52'
const ADDRESSES: Record<string, string> = {
  'user/[id]': 'user/3?house=1',
  'list/[id]': 'list/1',
}

/** Pages that only testers see, and who is one. */
const FOR_TESTERS = ['bench', 'nfc-tags']
const REZA = '09121110002'

const PRESSES = 40
const LOG_OUT = /^(خروج|Log ?out|Sign out)/

const pages = globSync('**/*.tsx', { cwd: 'src/routes/(app)' })
  .map(file => file.replace('.tsx', ''))
  .filter(page => !/(^|\/)_layout$/.test(page))
  .sort()

/** Numbers that look random and are the same in each run. */
function dice(seed: number) {
  let state = seed
  return (sides: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return Math.floor((state / 2 ** 32) * sides)
  }
}

async function pressAround(phone: InstalledPhone) {
  const roll = dice(2)
  const pressed = new Map<string, number>()
  const times = (name: string) => pressed.get(name) ?? 0
  for (let i = 0; i < PRESSES && phone.errors.length === 0; i++) {
    const buttons = phone.buttons().filter(button => spoken(button) && !LOG_OUT.test(spoken(button)))
    const fields = phone.fields()
    if (buttons.length === 0 || roll(12) === 0) phone.pressBack()
    else if (fields.length > 0 && roll(5) === 0) phone.type('1234', fields[roll(fields.length)])
    else {
      // What was pressed least leads to new places.
      const least = Math.min(...buttons.map(button => times(spoken(button))))
      const rare = buttons.filter(button => times(spoken(button)) === least)
      const button = rare[roll(rare.length)]!
      pressed.set(spoken(button), least + 1)
      phone.touch(button)
    }
    await phone.pass(900)
    expect(phone.turnedTwice(), 'in a mirrored row, without taking its `style`').toEqual([])
  }
}

for (const page of pages)
  onPhone(`the page ${page} can be used`, async phone => {
    await signIn(phone, FOR_TESTERS.includes(page) ? REZA : undefined)
    phone.openLink(
      `zemi://${ADDRESSES[page] ?? `${page.replace('(tabs)/', '').replace(/^index$/, '')}?${QUERY}`}`,
    )
    await phone.pass(2000)
    expect(phone.buttons().length, 'buttons on the page').toBeGreaterThan(0)
    await pressAround(phone)
  })
