import { expect, test } from '../test'

test('the gallery shows the dial', async ({ page }) => {
  await page.goto('/')
  await expect(page.getByText('Front door').first()).toBeVisible()
})
