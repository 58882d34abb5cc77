import { test as base } from '@playwright/test'
import type { hands } from '../simulator/hands.ts'

type WithoutFirst<Args extends unknown[]> = Args extends [unknown, ...infer Rest] ? Rest : []

/** Every hand of `simulator/hands.ts`, reached from the test's own process. */
export type World = {
  [Name in keyof typeof hands]: (
    ...args: WithoutFirst<Parameters<(typeof hands)[Name]>>
  ) => Promise<ReturnType<(typeof hands)[Name]>>
}

/**
 * Each test has a world of its own, in which its page's phone lives:
 *
 *   test('a lost connection is said at once', async ({ page, world }) => {
 *     await world.setServerOffline(true)
 *     await page.goto('/')
 */
export const test = base.extend<{ world: World }>({
  world: [
    async ({ context, request }, use, { testId, retry }) => {
      const name = `${testId}-${retry}`
      await context.addInitScript(world => sessionStorage.setItem('world', world), name)
      const hand =
        (_: unknown, hand: string) =>
        async (...data: unknown[]) => {
          const answer = await request.post(`/w/${name}/hands/${hand}`, { data })
          if (!answer.ok()) throw new Error(`${hand}: ${await answer.text()}`)
          return answer.json()
        }
      await use(new Proxy({} as World, { get: hand }))
    },
    { auto: true },
  ],
})

export { expect } from '@playwright/test'
