import type { Page } from '@playwright/test'
import type { handsIn } from '../simulator/hands'
import { expect, isMe, leaveFor, test } from './test'

type World = ReturnType<typeof handsIn>

test.use({ signedInAs: '989121110001', lang: 'en', settings: { widgetHintDismissed: true } })

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click()
const idOf = async (world: World, name: RegExp) =>
  (await world.look()).things.find(thing => name.test(thing.name))!.id
const outputs = async (world: World, hub: string) => (await world.pulses(hub)).map(({ opcode }) => opcode)

test('a hub that came online by itself gets its first door, and opens it', async ({ page, world }) => {
  await world.bring('hub that registered itself')
  const hub = await idOf(world, /^Device/)
  await page.goto('/')
  await press(page, /^New device added/)
  await press(page, 'Save device')
  const sheet = page.getByRole('dialog', { name: 'Add a door' })
  await sheet.getByRole('textbox', { name: 'Name (optional)' }).fill('Workshop')
  await sheet.getByRole('button', { name: 'Add a door' }).click()
  await press(page, 'Open to test: Workshop')
  await expect.poll(() => outputs(world, hub)).toEqual([0])

  await press(page, 'Back')
  const door = page.getByRole('button', { name: 'Hold to unlock Workshop' })
  await expect(door).toBeVisible()
  await expect(page.getByText('Tap to set up')).toBeHidden()
  await page.reload()
  await expect(door).toBeVisible()
  await expect(page.getByText('Tap to set up')).toBeHidden()
})

test('a gate joins the door that an older hub always had, and another phone opens each', async ({
  page,
  world,
}) => {
  await world.bring('hub without stored doors')
  const hub = await idOf(world, /^Warehouse/)
  await page.goto('/profile')
  await press(page, 'My devices')
  await page
    .getByRole('button', { name: /^Entrance/ })
    .last()
    .click()
  await press(page, 'Add a door')
  const sheet = page.getByRole('dialog', { name: 'Add a door' })
  await sheet.getByRole('button', { name: 'Remote button' }).click()
  await sheet.getByRole('textbox', { name: 'Name (optional)' }).fill('Yard')
  await sheet.getByRole('button', { name: 'Add a door' }).click()
  await expect(page.getByRole('button', { name: 'Open to test: Yard' })).toBeVisible()

  // The same person signs in on another phone.
  await page.evaluate(() => {
    for (const key of ['secure.auth-tokens', 'secure.auth-storage', 'zemi-lang', 'zemi-settings'])
      localStorage.setItem(`phone 2: ${key}`, localStorage.getItem(key)!)
  })
  const other = await page.context().newPage()
  await other.goto('/?phone=2')
  await other.getByRole('button', { name: 'Hold to unlock Entrance 2' }).click({ delay: 1500 })
  await expect.poll(() => outputs(world, hub)).toEqual([0])
  // A hub takes one command at a time.
  await other.waitForTimeout(2500)
  await other.getByRole('button', { name: 'Open / close · Yard' }).click({ delay: 1500 })
  await expect.poll(() => outputs(world, hub)).toEqual([0, 1])
})

test('a hub that has lost its power is removed together with its sensor, and leaves the list', async ({
  page,
  world,
}) => {
  const hub = await idOf(world, /^Garage/)
  await world.powerHub(hub, false)
  await page.goto('/devices')
  await press(page, /^Flat/)
  await press(page, 'Remove device')
  const question = page.getByRole('dialog', { name: 'Remove device?' })
  await question.getByRole('checkbox').click()
  await question.getByRole('button', { name: 'Remove' }).click()
  await page
    .getByRole('dialog', { name: 'Read before removing' })
    .getByRole('button', { name: 'Remove' })
    .click()
  // First the reason, after a long search, then the choice.
  await page
    .getByRole('dialog', { name: 'Command not sent' })
    .getByRole('button', { name: 'Close' })
    .click({ timeout: 60_000 })
  await press(page, 'Remove anyway')
  await expect(page.getByText('2 devices')).toBeVisible()
  await expect(page.getByRole('button', { name: /^Flat/ })).toBeHidden()
  const names = async () => (await world.look()).things.map(({ name }) => name)
  await expect.poll(names).toEqual(['Building', expect.not.stringContaining('Garage')])
})

test.describe('with the app lock', () => {
  test.use({ settings: { appLock: true } })

  test('the name that somebody is giving a door is still there after a look at another app', async ({
    page,
  }) => {
    const name = page.getByRole('dialog').getByRole('textbox', { name: 'Name (optional)' })
    await page.clock.install()
    await page.goto('/device-ready?id=5')
    await isMe(page).click()
    await page.getByRole('button', { name: 'Rename' }).first().click()
    await name.fill('Workshop')
    await leaveFor(page, 90_000)
    await expect(page.getByText('Zemi is locked')).toBeVisible()
    await expect(name).toBeHidden()
    await isMe(page).click()
    await expect(name).toHaveValue('Workshop')
  })
})
