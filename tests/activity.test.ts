import type { Page } from '@playwright/test'
import { expect, test } from './test'

test.use({ signedInAs: '989121110001' })

/** Home tells news of its own, and stays in the document. */
const shown = (page: Page, text: string | RegExp) => page.getByText(text).and(page.locator(':not([inert] *)'))

test('after a busy day a door’s openings are found back to yesterday', async ({ page, world }) => {
  await world.addScene('busy day')
  await page.goto('/')
  const tab = page.getByRole('tab', { name: 'Activity' })
  await tab.click()
  await expect(page.getByText('Everything that happened at your doors')).toBeVisible()
  await expect(shown(page, 'Neda Karimi sent an open command to Parking').first()).toBeVisible()

  await page.getByRole('button', { name: 'Entrance', exact: true }).click()
  await expect(shown(page, 'to Parking')).toHaveCount(0)
  await page.mouse.move(200, 500)
  await expect(async () => {
    await page.mouse.wheel(0, 3000)
    await expect(shown(page, /^(23h ago|[A-Z][a-z]{2} \d+, \d+:\d\d [AP]M)$/).first()).toBeVisible({
      timeout: 200,
    })
  }).toPass()

  await tab.click()
  await expect(shown(page, 'to Parking').first()).toBeInViewport()
})

test('nobody reads that nothing happened while the server can’t be asked', async ({ page, world }) => {
  await world.disturb('GET /devices/', { status: 500 })
  await world.disturb('GET /devices/', { lateMs: 3000 })
  await page.goto('/activity')
  const again = page.getByRole('button', { name: 'Try again' }).and(page.locator(':not([inert] *)'))
  await again.click()
  await expect(again).toBeHidden()
  expect(await shown(page, 'No activity yet').isVisible()).toBe(false)
  await expect(shown(page, 'Neda Karimi sent an open command to Parking').first()).toBeVisible()
})

test('older events come after all when the connection was lost at the end of the list', async ({
  page,
  world,
}) => {
  await world.addScene('busy day')
  await page.goto('/activity')
  // Waits until the splash is gone, too: it would take the scrolling.
  await shown(page, 'Neda Karimi sent an open command to Parking').first().hover()
  const scroll = async (...steps: number[]) => {
    for (const step of steps) await page.mouse.wheel(0, step)
  }

  await world.setServerOffline(true)
  const lost = page.waitForRequest(/page=2/)
  await scroll(3000, 3000)
  await lost
  await world.setServerOffline(false)
  await expect(async () => {
    const older = page.waitForResponse(answer => /page=\d/.test(answer.url()) && answer.ok(), {
      timeout: 2000,
    })
    await scroll(-100, 3000)
    await older
  }).toPass()
})

test.describe('in Persian', () => {
  test.use({ lang: 'fa' })

  test('a link to a door shows what happened there', async ({ page, world }) => {
    await world.addScene('busy day')
    await page.goto('/activity?endpoint=5:52')
    await expect(shown(page, 'Neda Karimi برای پارکینگ فرمان باز کردن فرستاد').first()).toBeVisible()
    await expect(shown(page, 'برای در ورودی')).toHaveCount(0)
    await page.getByRole('button', { name: 'در ورودی', exact: true }).click()
    await expect(page).toHaveURL(/endpoint=4(:|%3A)41$/)
    await page.getByRole('button', { name: 'همه' }).click()
    await expect(shown(page, 'برای در ورودی').first()).toBeVisible()
    await expect(page).toHaveURL('/activity')
  })
})
