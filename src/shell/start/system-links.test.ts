import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../simulator/phone/device'

beforeEach(() => {
  vi.useFakeTimers()
  phone.reset()
})

const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)

async function startApp() {
  vi.resetModules()
  const { redirectSystemPath } = await import('./system-links')
  const { waitingLink } = await import('@/services/requests/unlock-links')
  const { applyOta } = await import('@/core/update-policy')
  /** Where a link leads, and the request behind it while somebody waits for its door. */
  async function open(path: string, initial = false) {
    const page = await redirectSystemPath({ path, initial })
    const { searchParams } = new URL(page, 'zemi://')
    return { page, request: () => waitingLink(searchParams.get('link') ?? '') }
  }
  return { open, applyOta }
}

/** Links that come in `gap` seconds after each other, and whether the page of the last one may open its door then. */
test.each([
  { links: ['zemi://unlock?id=4'], gap: 29, opens: true },
  { links: ['zemi://near-unlock?id=4'], gap: 31, opens: false },
  { links: ['zemi://unlock?id=4', 'zemi:///(app)/unlock?id=4'], gap: 5, opens: true },
  { links: ['zemi://unlock?id=4', 'zemi://unlock?id=5'], gap: 5, opens: false },
  { links: ['zemi://unlock?id=4', 'zemi://unlock?id=5', 'zemi://unlock?id=5'], gap: 5, opens: false },
  { links: ['zemi://unlock?id=4', 'zemi://unlock'], gap: 5, opens: false },
  { links: ['zemi://unlock?id=4&link=9'], gap: 5, opens: true },
])('behind the app lock $links, $gap s apart: opens $opens', async ({ links, gap, opens }) => {
  const { open } = await startApp()
  const opened: Awaited<ReturnType<typeof open>>[] = []
  for (const link of links) {
    opened.push(await open(link))
    await seconds(gap)
  }
  const waiting = opened.map(({ request }) => request() !== undefined)
  expect(waiting).toEqual([...links.slice(1).map(() => false), opens])
})

test('other links lead where they say', async () => {
  const { open } = await startApp()
  expect((await open('zemi://terms?from=unlock', true)).page).toBe('zemi://terms?from=unlock')
})

test('a link that Android hands over again after a reload opens nothing, unless the reload has cut it off', async () => {
  const LINK = 'zemi://unlock?id=4'
  const first = await startApp()
  await first.open(LINK, true)
  await first.applyOta()

  const second = await startApp()
  const again = (await second.open(LINK, true)).request()
  expect(again?.moduleId).toBe('4')
  again!.isAnswered = true
  await second.applyOta()

  // The phone falls asleep meanwhile.
  await seconds(8 * 3600)
  const third = await startApp()
  expect((await third.open(LINK, true)).page).toBe('/')
  // The next one is a person's.
  expect((await third.open(LINK)).request()).toBeDefined()

  // So is that of an app that was closed while it reloaded.
  await third.applyOta()
  phone.hasReloaded = false
  const fourth = await startApp()
  expect((await fourth.open(LINK, true)).request()).toBeDefined()
})

test.each([
  { when: 'at the start', appState: 'active', leadsTo: 'zemi://notifications' },
  { when: 'while its owner is away', appState: 'background', leadsTo: '/' },
] as const)('a link to a page leads to $leadsTo after a reload $when', async ({ appState, leadsTo }) => {
  phone.set({ appState })
  await (await startApp()).applyOta()
  const { page } = await (await startApp()).open('zemi://notifications', true)
  expect(page).toBe(leadsTo)
})
