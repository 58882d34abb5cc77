import type { Page } from '@playwright/test'
import { expect, test } from './test'

test.use({ signedInAs: '989121110001', lang: 'en', settings: { widgetHintDismissed: true } })

const GARAGE = '50e5fa38'
const CODES = '/devices/5/radio-codes/'

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const parking = (page: Page) => page.getByRole('button', { name: /Parking/ }).first()

async function openCodes(page: Page) {
  await expect(parking(page)).toBeVisible()
  await page.evaluate(() => simulatedPhone.openLink('zemi://transmitter?id=5'))
}

async function enterPin(page: Page) {
  await page.getByRole('textbox', { name: 'Installer PIN' }).fill('246810')
  await press(page, 'Continue')
}

test('an installer copies the gate’s remote onto the hub, and takes the code back', async ({
  page,
  world,
}) => {
  const rows = async () => (await world.look()).things.find(({ id }) => id === GARAGE)?.rows ?? []
  const sent = async () => (await rows()).find(({ name }) => name === 'Remote button 1')?.says
  await world.bring('the remotes of the first gate')
  await world.bring('a tool that reads remotes')
  await page.goto('/')
  await openCodes(page)
  await enterPin(page)
  await press(page, 'Read from the code-copy device')
  await expect(page.getByText('Connected. Press the gate remote button now…')).toBeVisible()
  await world.use('remotes', '433 MHz', 'B')
  await expect(page.getByRole('textbox', { name: 'Remote code' })).toHaveValue('5A3C02')
  await press(page, 'Save on the Zemi Hub')
  await expect(page.getByText('Saved on the device.')).toBeVisible()
  expect(await sent()).toBe('sends 5a3c02, 340 µs')
  expect((await world.seen(`PUT ${CODES}`))[0]?.body).toEqual({ button: 1, code: '5a3c02', t: 340 })

  // A new start knows only what the hub tells.
  await page.goto('/')
  await openCodes(page)
  await expect(page.getByText('Sends the copied code')).toBeVisible()
  await press(page, 'Back to the remote board')
  await expect(page.getByText('Presses the remote board', { exact: true })).toBeVisible()
  expect(await sent()).toBeUndefined()
  await expect.poll(async () => (await world.seen(`DELETE ${CODES}`))[0]?.status).toBe(204)
})

test('a PIN that runs out during a change is asked for again, and nothing has to be typed twice', async ({
  page,
  world,
}) => {
  const refused = { status: 403, body: { error: 'installer_token_invalid' } }
  await page.goto('/')
  await openCodes(page)
  await enterPin(page)
  const code = page.getByRole('textbox', { name: 'Remote code' })
  await code.fill('1a2b3c')
  await world.disturb(`PUT ${CODES}`, refused)
  await press(page, 'Save on the Zemi Hub')
  await enterPin(page)
  await expect(page.getByText('Saved on the device, but the backup copy did not save.')).toBeVisible()
  await expect(code).toHaveValue('1A2B3C')
  await press(page, 'Save on the Zemi Hub')
  await expect(page.getByText('Saved on the device.', { exact: true })).toBeVisible()

  await world.disturb(`DELETE ${CODES}`, refused)
  await press(page, 'Back to the remote board')
  await enterPin(page)
  await expect(page.getByText('Tap “Back to the remote board” again.')).toBeVisible()
  await press(page, 'Back to the remote board')
  await expect(page.getByText('This button presses the remote board again.')).toBeVisible()
  await expect.poll(async () => (await world.seen(`DELETE ${CODES}`)).at(-1)?.status).toBe(204)
})
