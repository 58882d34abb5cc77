import { expect, test } from './test'

test.use({ signedInAs: '989121110001' })

const GARAGE = '50e5fa38'

test('a sensor makes way for a new one, which watches a window', async ({ page, world }) => {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const confirm = (dialog: string) =>
    page.getByRole('dialog', { name: dialog }).getByRole('button', { name: 'Remove' }).click()
  await page.goto('/sensor?id=5')
  await press('Remove Zemi Sense')
  await confirm('Remove Zemi Sense?')
  await confirm('Read before removing')
  await expect(page.getByRole('dialog', { name: 'Releasing Zemi Sense' })).toBeVisible()
  await world.moveDoor(GARAGE, true)
  await expect(page.getByRole('heading', { name: 'Yas Alley' })).toBeVisible()

  await page.goto('/add-sensor')
  await page.getByRole('button', { name: GARAGE.toUpperCase() }).click()
  await expect(page.getByRole('heading', { name: 'Turn Zemi Sense on' })).toBeVisible()
  await press('Add Zemi Sense')
  await expect(page.getByRole('heading', { name: 'Waiting for Zemi Sense…' })).toBeVisible()
  await world.switchOnSensor(GARAGE)
  await expect(page.getByRole('heading', { name: 'Zemi Sense added' })).toBeVisible()
  await press('Somewhere else')
  await press('Window')
  await press('Done')
  await expect(page.getByRole('button', { name: /^Window · .*open/i })).toBeVisible()
  await world.moveDoor(GARAGE, false)
  await expect(page.getByRole('button', { name: /^Window · .*closed/i })).toBeVisible()
})

test('a silent sensor is tested beside its hub, also after a power cut', async ({ page, world }) => {
  await world.silenceSensor(GARAGE, true)
  await page.goto('/sensor?id=5')
  const says = (text: string, timeout?: number) => expect(page.getByText(text)).toBeVisible({ timeout })
  const test = page.getByRole('button', { name: 'Test Zemi Sense' })
  await expect(test).toBeVisible()
  await world.powerHub(GARAGE, false)
  await test.click()
  await says('Can’t reach the Zemi Hub', 30_000)

  await world.powerHub(GARAGE, true)
  await test.click()
  await says('Open and close the door now…')
  // Beyond the time after which a hub counts as out of reach.
  await page.waitForTimeout(16_000)
  await says('Open and close the door now…')
  await world.moveDoor(GARAGE, true)
  await world.moveDoor(GARAGE, false)
  await says('Zemi Sense answered.')
})
