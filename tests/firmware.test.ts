import { expect, test } from './test'

test.use({ signedInAs: '989121110001', lang: 'en' })

test('a hub is updated while its owner goes on with the day', async ({ page, world }) => {
  await world.setRealisticRadio(true)
  await page.goto('/firmware-update?id=4')
  await expect(page.getByRole('heading', { name: 'Zemi Hub software update' })).toBeVisible()
  await page.getByRole('button', { name: 'Keep using the app' }).click()
  const banner = page.getByRole('button', { name: /Updating the Zemi Hub/ })
  await expect(banner).toBeVisible()
  await banner.click()
  await expect(page.getByText('Update complete')).toBeVisible({ timeout: 40_000 })
  await page.getByRole('button', { name: 'Done' }).click()
  await expect(banner).toBeHidden()
})
