import { expect, isMe, leaveFor, test } from './test'

/** Has no network in these journeys. */
const HUB = '50e5fa38'

test.use({ signedInAs: '989121110001', lang: 'en', settings: { appLock: true } })

test('an owner learns why a hub can’t join, and brings it online while the phone is locked', async ({
  page,
  world,
}) => {
  await page.clock.install()
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await world.use(HUB, 'Wi-Fi', 'Online', false)
  await page.goto('/wifi-setup?id=5')
  await isMe(page).click()
  await press('Understood')
  await page.getByText('Yas-Home', { exact: true }).click()
  const password = page.getByRole('textbox', { name: 'Password' })
  await password.fill('yas-alley')
  await press('Save and connect')
  await expect(page.getByText("The Wi-Fi password didn't work.")).toBeVisible({ timeout: 30_000 })

  await press('Enter password')
  await password.fill('yas-alley-۱۲')
  await press('Save and connect')
  await expect(page.getByText('This usually takes under a minute.')).toBeVisible()
  // Nothing is sent late for somebody who leaves before the hub has the network.
  await expect(page.locator('[aria-hidden=true]', { hasText: 'Joining Wi-Fi' })).toHaveCount(0)
  await leaveFor(page, 60_000)
  await isMe(page).click()
  await expect(page.getByText('Connected', { exact: true })).toBeVisible({ timeout: 30_000 })
  await press('Done')
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible()
})
