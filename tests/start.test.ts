import { expect, test } from './test'

test('somebody who is signed out is asked to log in', async ({ page }) => {
  await page.goto('/')
  await expect(page.getByText('Log in').first()).toBeVisible()
})

test.describe('somebody who is signed in', () => {
  test.use({ signedInAs: '989121110001' })

  test('is back at home at once, also without the server', async ({ page, world }) => {
    const home = page.getByRole('tab', { name: 'Home' })
    await page.goto('/')
    await expect(home).toBeVisible()
    await expect.poll(() => page.evaluate(() => localStorage.getItem('zemi-house'))).toContain('Yas Alley')

    await world.setServerOffline(true)
    await page.goto('/')
    await expect(home).toBeVisible()
  })
})
