import type { Page } from '@playwright/test'
import { expect, test } from './test'

test.use({ signedInAs: '989121110001', lang: 'en', settings: { widgetHintDismissed: true } })

const name = (page: Page) => page.getByRole('textbox', { name: 'House name' })
const notifications = (page: Page) => page.getByRole('heading', { name: 'Notifications' })
const back = (page: Page) => page.getByRole('button', { name: 'Back', exact: true }).click()

/** From the settings to a new house; the server's answer takes its time. */
test.beforeEach(async ({ page, world }) => {
  await world.disturb('POST /houses/', { lateMs: 8000 })
  await page.goto('/profile')
  await expect(page.getByRole('tab', { name: 'Settings', selected: true })).toBeVisible()
  await page.evaluate(() => simulatedPhone.openLink('zemi://add-house'))
  await name(page).fill('Cabin')
  await page.getByRole('button', { name: 'Continue' }).click()
})

const answered = (world: { seen(request: string): Promise<{ status: number | null }[]> }) =>
  expect.poll(async () => (await world.seen('POST /houses/'))[0]?.status).toBe(201)

test('a page whose answer came while another one covered it closes when people come back', async ({
  page,
  world,
}) => {
  await page.evaluate(() => simulatedPhone.openLink('zemi://notifications'))
  await answered(world)
  await expect(notifications(page)).toBeVisible()
  await back(page)
  await expect(page.getByRole('tab', { name: 'Settings', selected: true })).toBeVisible()
  await expect(name(page)).toBeHidden()
})

test('an answer to a page that was left closes no other one', async ({ page, world }) => {
  await back(page)
  await page.evaluate(() => simulatedPhone.openLink('zemi://notifications'))
  await answered(world)
  await page.waitForTimeout(500)
  await expect(notifications(page)).toBeVisible()
  await back(page)
  await expect(page.getByRole('tab', { name: 'Settings', selected: true })).toBeVisible()
})
