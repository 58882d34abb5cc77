import { expect, test } from './test'

test('somebody who is signed out is asked to log in', async ({ page }) => {
  await page.goto('/')
  await expect(page.getByText('Log in').first()).toBeVisible()
})
