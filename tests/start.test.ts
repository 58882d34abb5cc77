import { expect, test } from './test'

for (const path of ['/', '/devices', '/nowhere'])
  test(`somebody who is signed out is asked to log in at ${path}`, async ({ page }) => {
    await page.goto(path)
    await expect(page.getByText('Log in').first()).toBeVisible()
  })

test('the back key leads from the terms to where they were opened', async ({ page, world }) => {
  await page.goto('/')
  await page.getByText('terms of service').click()
  await expect(page).toHaveURL('/terms')
  await world.pressBack()
  await expect(page).toHaveURL('/otp')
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
