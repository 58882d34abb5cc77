import type { Page } from '@playwright/test'
import { expect, test } from './test'

test.use({ signedInAs: '989121110001', lang: 'en', settings: { widgetHintDismissed: true } })

/** The hubs of the scene "older hubs" and of the family. */
const SHOP = '30c4d819'
const BUILDING = '40d3e521'

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click()

const openPage = (page: Page, link: string) => page.evaluate(link => simulatedPhone.openLink(link), link)

test('a shutter that has moved to another button opens by that one, and closes as before', async ({
  page,
  world,
}) => {
  await world.bring('older hubs')
  await page.goto('/')
  await expect(page.getByRole('button', { name: 'Hold Down for Shop' })).toBeVisible()
  await openPage(page, 'zemi://device-advanced?id=3')
  await press(page, /^Unlock cooldown/)
  await press(page, '10 s')
  // Its receiver learns the gate's button alone.
  await expect(page.getByRole('button', { name: 'Pair receiver: Shop' })).toBeEnabled()
  await press(page, /^Unlock cooldown/)
  await press(page, /^Shop Remote · button A/)
  await press(page, 'Installer settings')
  await press(page, /^D$/)
  await press(page, 'Custom')
  await page.getByRole('textbox', { name: 'Press length' }).fill('۱٫۲')
  await press(page, 'Save changes')
  await page.getByRole('button', { name: 'Hold Up for Shop' }).click({ delay: 1500 })
  await expect.poll(() => world.pulses(SHOP)).toMatchObject([{ opcode: 4, ms: 1200 }])
  // A hub takes one command at a time.
  await page.waitForTimeout(2500)
  await page.getByRole('button', { name: 'Hold Down for Shop' }).click({ delay: 1500 })
  await expect.poll(() => world.pulses(SHOP)).toMatchObject([{ opcode: 4 }, { opcode: 3 }])
})

for (const { name, above } of [
  { name: 'the settings', above: undefined },
  { name: 'the notifications above them', above: 'zemi://notifications' },
])
  test(`unsaved settings wait while a link opens the door over ${name}`, async ({ page, world }) => {
    await page.goto('/')
    await expect(page.getByRole('button', { name: /^Hold to unlock/ }).first()).toBeVisible()
    await openPage(page, 'zemi://device-advanced?id=5')
    await press(page, /^Parking Remote/)
    const field = page.getByRole('textbox', { name: 'Name (optional)' })
    await field.fill('Yard')
    if (above) {
      await openPage(page, above)
      await expect(field).toBeHidden()
    }
    await openPage(page, 'zemi://unlock?id=4')
    const question = page.getByRole('dialog', { name: 'You have unsaved changes.' })
    await expect(question).toBeVisible({ timeout: 15_000 })
    expect(await world.pulses(BUILDING)).toHaveLength(1)
    await question.getByRole('button', { name: 'Keep editing' }).click()
    await expect(field).toHaveValue('Yard')

    await press(page, 'Back')
    await question.getByRole('button', { name: 'Discard' }).click()
    await expect(page.getByRole('button', { name: /^Hold to unlock/ }).first()).toBeVisible()
  })

test('unsaved settings don’t hold somebody who is signed out', async ({ page, world }) => {
  await page.goto('/')
  await expect(page.getByRole('button', { name: /^Hold to unlock/ }).first()).toBeVisible()
  await openPage(page, 'zemi://device-advanced?id=5')
  await press(page, /^Parking Remote/)
  await page.getByRole('textbox', { name: 'Name (optional)' }).fill('Yard')
  await world.endSessions()
  await world.setPhone({ appState: 'background' })
  await world.setPhone({ appState: 'active' })
  await expect(page.getByText('Your session expired')).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()
})
