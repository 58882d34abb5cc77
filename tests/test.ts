import { type BrowserContext, test as base, expect, type Locator, type Page } from '@playwright/test'
import { handsIn } from '../simulator/hands.ts'
import { SETTINGS_VERSION } from '../src/settings/migrate-settings'
import type { Settings } from '../src/settings/settings-store'

interface Phone {
  /** The language that the person has chosen; none on a new phone. */
  lang: string | null
  /** The phone number of the account that is signed in when the app opens; none on a new phone. */
  signedInAs: string | null
  /** What the person has set; none on a new phone. */
  settings: Partial<Settings> | null
  /** How large the phone's texts are, up to 2. */
  textSize: number
}

declare global {
  /** All that the messages of the page have said since it was loaded. */
  var said: Set<string>
}

/**
 * Each test has a world of its own, in which its page's phone lives:
 *
 *   test.use({ signedInAs: '989121110001' })
 *   test('a lost connection is said at once', async ({ page, world }) => {
 *     await world.setServerOffline(true)
 *     await page.goto('/')
 */
export const test = base.extend<Phone & { world: ReturnType<typeof handsIn> }>({
  lang: [null, { option: true }],
  signedInAs: [null, { option: true }],
  settings: [null, { option: true }],
  textSize: [1, { option: true }],
  world: [
    async ({ context, baseURL, lang, signedInAs, settings, textSize }, use, { testId, retry }) => {
      const name = `${testId}-${retry}`
      const address = `${baseURL}/w/${name}`
      const world = handsIn(address)
      await context.addInitScript(world => sessionStorage.setItem('world', world), name)
      await context.addInitScript(listen)
      if (lang) await keep(context, { 'zemi-lang': { state: { lang }, version: 0 } })
      if (settings) await keep(context, { 'zemi-settings': { state: settings, version: SETTINGS_VERSION } })
      if (textSize !== 1) await keep(context, { 'phone.fontScale': textSize })
      if (signedInAs) await signIn(context, signedInAs, address, world)
      await use(world)
    },
    { auto: true },
  ],
})

export { expect }

/** For a message that shows for some two seconds: on a busy machine it may be gone before the press for it has ended. */
export const expectSaid = (page: Page, text: string) =>
  expect.poll(() => page.evaluate(() => [...said].join('\n'))).toContain(text)

/** Types the code that was sent by SMS. There is none before the page asks for it. */
export async function enterCode(page: Page, code: () => Promise<string>, label = 'Verification code') {
  const field = page.getByLabel(label)
  await expect(field).toBeVisible()
  await field.fill(await code())
}

/** The phone's own question. */
export const isMe = (page: Page) => page.getByRole('button', { name: 'It’s me' })

/** Where somebody would press it. */
export async function middle(control: Locator) {
  const box = await control.boundingBox()
  if (!box) throw new Error(`${control} is not on the page`)
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

/** Whether a press would reach it: something unseen may lie over it. */
export const takesTouches = (control: Locator) =>
  control.evaluate(element => {
    const { x, y, width, height } = element.getBoundingClientRect()
    return element.contains(document.elementFromPoint(x + width / 2, y + height / 2))
  })

/** The person uses another app meanwhile. Needs `page.clock.install()`. */
export async function leaveFor(page: Page, ms: number) {
  await page.evaluate(() => simulatedPhone.set({ appState: 'background' }))
  await page.clock.fastForward(ms)
  await page.evaluate(() => simulatedPhone.set({ appState: 'active' }))
}

/** Runs in the page. */
function listen() {
  globalThis.said = new Set()
  const hear = () => {
    for (const message of document.querySelectorAll('[role=status]')) said.add(message.textContent)
  }
  new MutationObserver(hear).observe(document, { subtree: true, childList: true, characterData: true })
}

async function signIn(
  context: BrowserContext,
  phone: string,
  address: string,
  world: ReturnType<typeof handsIn>,
) {
  const ask = (path: string, data: object) =>
    context.request.post(`${address}/api/v2/auth/otp/${path}/`, { data })
  await ask('request', { phone })
  const answer = await ask('verify', { phone, code: await world.codeFor(phone) })
  const { user, token, refresh } = await answer.json()
  await keep(context, {
    'secure.auth-tokens': { access: token, refresh },
    'secure.auth-storage': { state: { user, isAuthenticated: true }, version: 0 },
  })
}

/** Puts records on the phone before its first start only: the app may be loaded again, also after a sign-out. */
const keep = (context: BrowserContext, records: Record<string, unknown>) =>
  context.addInitScript(records => {
    if (Object.keys(records).some(key => localStorage.getItem(key) !== null)) return
    for (const [key, record] of Object.entries(records)) localStorage.setItem(key, JSON.stringify(record))
  }, records)
