import { expect, test } from '../test'

test('another language shows at once, with its digits and calendar', async ({ page }) => {
  await page.goto('/profile')
  await expect(page.getByText(/^Mar 21, (2026, )?12:15 AM$/)).toBeVisible()
  await page.getByRole('button', { name: 'فارسی' }).click()
  await expect(page.getByText('۱ فروردین')).toBeVisible()
  await expect(page.getByText('۱۲ روز پیش')).toBeVisible()
  await expect(page.getByText('۱۰:۰۵')).toBeVisible()
})
