import { expect, test } from '../test'

/** A Thursday. */
const NOW = new Date('2026-03-05T15:40:00+03:30')

test('a time steps once for a tap, and on and on while its button is held', async ({ page }) => {
  await page.goto('/hours')
  await page.getByRole('button', { name: 'Add hours' }).click()
  const from = page.getByRole('group', { name: /^From / })
  const later = from.getByRole('button', { name: 'One hour later' })
  await later.click()
  await expect(from).toHaveAccessibleName('From 10:00')

  await later.hover()
  await page.mouse.down()
  await expect(from).toHaveAccessibleName(/^From 1[3-9]:00/)
  await page.mouse.up()
  const released = await from.getAttribute('aria-label')
  await page.waitForTimeout(600)
  await expect(from).toHaveAccessibleName(released ?? '')
})

test('a door takes the hours of another, follows them and is set apart again', async ({ page }) => {
  await page.goto('/hours')
  const shop = page.getByRole('button', { name: /^Shop/ })
  await expect(page.getByRole('button', { name: /^Parking/ })).toContainText('Same as "Front door"')
  await shop.click()
  await page.getByRole('button', { name: 'Same as "Front door"', exact: true }).click()
  await expect(page.getByText('It changes when that door changes.')).toBeVisible()

  const front = page.getByRole('button', { name: /^Front door/ })
  await front.click()
  await expect(page.getByText('These doors use the same hours: Parking · Shop')).toBeVisible()
  await page.getByRole('button', { name: 'Remove these hours' }).last().click()
  await page.getByRole('button', { name: 'Thu and Fri' }).click()
  await expect(front).toContainText('Thu and Fri, 09:00 to 17:00')

  await shop.click()
  await page.getByRole('button', { name: 'Set separately' }).click()
  await expect(shop).toContainText('Thu and Fri, 09:00 to 17:00')
  await page.getByRole('button', { name: 'Remove these hours' }).click()
  await expect(shop).toContainText('Always')
  await expect(front).toContainText('Thu and Fri')
})

test('access for the weekend takes a few taps, and any other end a day and a time', async ({ page }) => {
  await page.clock.setFixedTime(NOW)
  await page.goto('/expiry')
  const ends = page.getByText(/^Access ends: /)
  await expect(ends).toHaveText('Access ends: Thu, Mar 12, 11:59 PM')
  await page.getByRole('button', { name: 'Day', exact: true }).first().click()
  await page.getByRole('button', { name: '+1 Day' }).first().click()
  await expect(ends).toHaveText('Access ends: Sat, Mar 7, 3:40 PM')

  await page.getByRole('button', { name: 'Pick exact date & time' }).first().click()
  await page.getByRole('button', { name: 'Pick a date' }).click()
  const calendar = page.getByRole('dialog')
  await expect(calendar.getByRole('button', { name: '4', exact: true })).toBeDisabled()
  await calendar.getByRole('button', { name: 'April 2026' }).click()
  await calendar.getByRole('button', { name: '5', exact: true }).click()
  await expect(calendar).toHaveCount(0)
  await expect(ends).toHaveText('Access ends: Sun, Apr 5, 3:40 PM')

  await page.getByRole('button', { name: 'Pick a time' }).click()
  await page.locator('input[type=time]').fill('09:05')
  await page.getByRole('button', { name: 'Done' }).click()
  await expect(ends).toHaveText('Access ends: Sun, Apr 5, 9:05 AM')
})

test('a typed number counts at once, on whatever keyboard, and an emptied field takes it back', async ({
  page,
}) => {
  await page.goto('/output-timing')
  const delay = page.getByRole('textbox', { name: 'Close after' })
  for (const [typed, seconds] of [
    ['60', 60],
    ['۱۲۰', 120],
    ['9', 15],
    ['', 95],
  ] as const) {
    await delay.fill(typed)
    await expect(page.getByText(`${seconds} s`, { exact: true }).last()).toBeVisible()
  }
  await page.getByRole('button', { name: 'Custom' }).nth(1).click()
  const press = page.getByRole('textbox', { name: 'Hold each press' })
  await press.fill('۱٫۲۵')
  await press.blur()
  await expect(press).toHaveValue('1.25')
})
