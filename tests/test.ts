import { test as base } from '@playwright/test'
import { handsIn } from '../simulator/hands.ts'

/**
 * Each test has a world of its own, in which its page's phone lives:
 *
 *   test('a lost connection is said at once', async ({ page, world }) => {
 *     await world.setServerOffline(true)
 *     await page.goto('/')
 */
export const test = base.extend<{ world: ReturnType<typeof handsIn> }>({
  world: [
    async ({ context, baseURL }, use, { testId, retry }) => {
      const name = `${testId}-${retry}`
      await context.addInitScript(world => sessionStorage.setItem('world', world), name)
      await use(handsIn(`${baseURL}/w/${name}`))
    },
    { auto: true },
  ],
})

export { expect } from '@playwright/test'
