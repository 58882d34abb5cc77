import { expect, test } from './test'

test.use({ signedInAs: '989121110001' })

test('after a busy day a door’s openings are found back to yesterday', async ({ page, world }) => {
  await world.addScene('busy day')
  await page.goto('/')
  const tab = page.getByRole('tab', { name: 'Activity' })
  await tab.click()
  await expect(page.getByText('Neda Karimi sent an open command to Parking').first()).toBeVisible()

  await page.getByRole('button', { name: 'Entrance' }).click()
  await expect(page.getByText('to Parking')).toHaveCount(0)
  const oldest = page.getByText('23h ago').or(page.getByText(/^[A-Z][a-z]{2} \d+, \d+:\d\d/))
  await page.mouse.move(200, 500)
  await expect(async () => {
    await page.mouse.wheel(0, 3000)
    await expect(oldest.first()).toBeVisible({ timeout: 200 })
  }).toPass()

  await tab.click()
  await expect(page.getByText('sent an open command to Parking').first()).toBeInViewport()
})

test.describe('in Persian', () => {
  test.use({ lang: 'fa' })

  test('a link to a door shows what happened there', async ({ page, world }) => {
    await world.addScene('busy day')
    await page.goto('/activity?endpoint=5:52')
    await expect(page.getByText('Neda Karimi برای پارکینگ فرمان باز کردن فرستاد').first()).toBeVisible()
    await expect(page.getByText('برای در ورودی')).toHaveCount(0)
    await page.getByRole('button', { name: 'همه' }).click()
    await expect(page.getByText('برای در ورودی').first()).toBeVisible()
  })
})
