import { expect, test } from './test'

const POLICY = 'GET /app/version'
const DOWNLOAD = 'https://download.test/app'

test('an app that is too old shows nothing but the way to a new one', async ({ page, context, world }) => {
  const newest = { version: '2.0.0', build: '200' }
  await world.setPolicy({
    min: newest,
    latest: newest,
    android_url: DOWNLOAD,
    notes: 'Doors open faster.\n'.repeat(60),
  })
  await page.goto('/')
  const notice = page.getByText('App update required')
  await expect(notice).toBeVisible()
  await expect(page.getByText('Doors open faster.')).toBeVisible()
  await world.pressBack()
  await page.keyboard.press('Escape')
  await expect(notice).toBeVisible()

  await world.setServerOffline(true)
  await page.reload()
  await expect(notice).toBeVisible()

  await context.route(DOWNLOAD, route => route.fulfill({ body: 'The newest app' }))
  const download = context.waitForEvent('page')
  await page.getByRole('button', { name: 'Download the update' }).click()
  await expect((await download).getByText('The newest app')).toBeVisible()
})

test.describe('somebody who is signed in', () => {
  test.use({ signedInAs: '989121110001' })

  test('gets a newer bundle when the app goes to the background, once', async ({ page, world }) => {
    const bundles = async () => (await world.seen(POLICY)).map(({ headers }) => headers['x-app-update'])
    const home = page.getByRole('tab', { name: 'Home' })
    await page.goto('/')
    await expect(home).toBeVisible()

    await world.setPhone({ newestBundle: 'b2' })
    await expect(async () => {
      await world.setPhone({ appState: 'background' })
      await world.setPhone({ appState: 'active' })
      expect(await bundles()).toEqual(['embedded', 'b2'])
    }).toPass()

    await expect(home).toBeVisible()
    for (const appState of ['background', 'active', 'background'] as const) await world.setPhone({ appState })
    await expect(home).toBeVisible()
    expect(await bundles()).toEqual(['embedded', 'b2'])
  })
})
