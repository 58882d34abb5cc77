import { type BrowserContext, test as base } from '@playwright/test'
import { handsIn } from '../simulator/hands.ts'

interface Phone {
  /** The phone number of the account that is signed in when the app opens; none on a new phone. */
  signedInAs: string | null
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
  signedInAs: [null, { option: true }],
  world: [
    async ({ context, baseURL, signedInAs }, use, { testId, retry }) => {
      const name = `${testId}-${retry}`
      const address = `${baseURL}/w/${name}`
      const world = handsIn(address)
      await context.addInitScript(world => sessionStorage.setItem('world', world), name)
      if (signedInAs) await signIn(context, signedInAs, address, world)
      await use(world)
    },
    { auto: true },
  ],
})

export { expect } from '@playwright/test'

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
  const stored = {
    'secure.auth-tokens': { access: token, refresh },
    'secure.auth-storage': { state: { user, isAuthenticated: true }, version: 0 },
  }
  // Only on a phone that knows nobody yet: the app may be loaded again, also after a sign-out.
  await context.addInitScript(stored => {
    if (localStorage.getItem('secure.auth-storage') !== null) return
    for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, JSON.stringify(value))
  }, stored)
}
