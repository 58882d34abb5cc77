import { beforeEach, expect, test, vi } from 'vitest'

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetModules()
})

/** Links that come in `seconds` after each other, and whether the page of the last one may still open its door. */
test.each([
  { links: ['zemi://unlock?id=4'], seconds: 29, waits: true },
  { links: ['zemi://near-unlock?id=4'], seconds: 31, waits: false },
  { links: ['zemi://unlock?id=4', 'zemi:///(app)/unlock?id=4'], seconds: 5, waits: true },
  { links: ['zemi://unlock?id=4', 'zemi://unlock?id=5'], seconds: 5, waits: false },
  { links: ['zemi://unlock?id=4', 'zemi://unlock?id=5', 'zemi://unlock?id=5'], seconds: 5, waits: false },
  { links: ['zemi://unlock?id=4', 'zemi://unlock'], seconds: 5, waits: false },
  { links: ['zemi://unlock?id=4&link=9'], seconds: 5, waits: true },
])('$links, $seconds s apart: waits $waits', async ({ links, seconds, waits }) => {
  const { redirectSystemPath } = await import('./system-links')
  const { waitingLink } = await import('@/services/unlock-links')
  const pages: URLSearchParams[] = []
  for (const path of links) {
    pages.push(new URL(redirectSystemPath({ path, initial: false })).searchParams)
    await vi.advanceTimersByTimeAsync(seconds * 1000)
  }
  const open = pages.map(page => waitingLink(page.get('link') ?? '')?.moduleId)
  expect(open.at(-1)).toBe(waits ? pages.at(-1)?.get('id') : undefined)
  expect(open.slice(0, -1).every(id => id === undefined)).toBe(true)
})

test('other links lead where they say', async () => {
  const { redirectSystemPath } = await import('./system-links')
  expect(redirectSystemPath({ path: 'zemi://terms?from=unlock', initial: true })).toBe(
    'zemi://terms?from=unlock',
  )
})
