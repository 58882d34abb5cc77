import { expect, middle, test } from './test'

test.use({ signedInAs: '989121110001' })

test('a gate that would close by itself is held open, and let go again', async ({ page, world }) => {
  await world.addScene('gate that closes by itself')
  await page.goto('/')
  const open = page.getByRole('button', { name: 'Hold Open for Gate' })
  await open.click({ delay: 1500 })
  await page.getByRole('button', { name: 'Keep the door open', exact: true }).dblclick({ delay: 60 })
  const release = page.getByRole('button', { name: 'Let auto-close continue' })
  await expect(release).toBeVisible()
  await expect(page.getByText('Held open')).toBeVisible()
  // A screen reader may pass over a button within another one.
  await expect(page.locator('button button')).toHaveCount(0)

  await page.reload()
  await release.click()
  await expect(page.getByRole('button', { name: 'Keep the door open', exact: true })).toBeVisible()
  await expect(page.getByText('Held open')).toBeHidden()
})

test('an owner lets a gate close by itself, and brings its hub the key later, when it has no network', async ({
  page,
  world,
}) => {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await world.addScene('gate that closes by itself')
  await page.goto('/door-auto-close')
  const condition = page.getByText('When the app has opened the parking door')
  await press('Gate')
  await expect(condition).toBeHidden()
  await press('Parking')
  await expect(condition).toBeVisible()
  await press('Next')
  await press('Turn on')
  await press('Later')
  await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible()

  await world.use('world', 'Wi-Fi “Yas-Home”', 'Internet', false)
  await page.goto('/door-auto-close?step=handoff')
  await press('Give the key now')
  await expect(page.getByText('Your Zemi device has the key')).toBeVisible()
})

test('whoever taps a gate twice doesn’t move it', async ({ page, world }) => {
  await world.addScene('gate that closes by itself')
  await page.clock.install()
  await page.goto('/')
  const tile = page.getByRole('group', { name: /^Gate · / })
  await expect(tile).toBeVisible()
  await page.clock.pauseAt(Date.now() + 60_000)
  await tile.click()
  const { x, y } = await middle(page.getByRole('dialog').getByRole('button', { name: 'Open' }))
  const press = () => page.mouse.click(x, y)
  await press()
  await page.clock.runFor(400)
  expect(await world.seen('POST /devices/6/control/')).toEqual([])
  await press()
  await expect.poll(() => world.seen('POST /devices/6/control/')).toHaveLength(1)
})
