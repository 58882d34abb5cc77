import { expect, test } from './test'

test.use({ signedInAs: '989121110001' })

const GARAGE = '50e5fa38'

test('a stolen hub can be removed, and its price is told', async ({ page, world }) => {
  await page.goto('/profile')
  await page.getByRole('button', { name: 'My devices' }).click()
  await page.getByRole('button', { name: /^Flat · Parking/ }).click()
  await page.getByRole('button', { name: 'Remove device' }).click()
  await world.powerHub(GARAGE, false)
  const dialog = (name: string) => page.getByRole('dialog', { name })
  const press = (name: string, title: string) => dialog(title).getByRole('button', { name }).click()
  await dialog('Remove device?').getByRole('checkbox').click()
  await press('Remove', 'Remove device?')
  await press('Remove', 'Read before removing')

  // First why, then the choice.
  await page.getByRole('button', { name: 'Close', exact: true }).click({ timeout: 60_000 })
  await expect(dialog('Releasing Zemi Sense')).toContainText('no other Zemi Hub can take it')
  await press('Remove anyway', 'Releasing Zemi Sense')
  await expect(page.getByRole('heading', { name: 'My Devices' })).toBeVisible()
  await expect(page.getByRole('button', { name: /^Entrance/ })).toBeVisible()
  await expect(page.getByRole('button', { name: /^Flat · Parking/ })).toHaveCount(0)
})
