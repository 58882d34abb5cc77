import type { Page } from '@playwright/test'
import { enterCode, expect, isMe, leaveFor, takesTouches, test } from './test'

const SARA = '989121110001' // owns both hubs
const NEDA = '989121110003' // may use the garage
const BUILDING = '40d3e521'

const door = (page: Page, name: string) => page.getByText(name, { exact: true })
const lockScreen = (page: Page) => page.getByText('Zemi is locked')

test.use({ signedInAs: SARA })

test('a door that opens shows at once, and without network the doors stand beneath the splash', async ({
  page,
  world,
}) => {
  await page.goto('/')
  await expect(door(page, 'Entrance')).toBeVisible()
  await world.moveDoor(BUILDING, true)
  await expect(page.getByRole('button', { name: /^Entrance · Open since/ })).toBeVisible({ timeout: 5000 })

  await world.setServerOffline(true)
  await page.clock.install()
  await page.clock.pauseAt(Date.now() + 60_000)
  await page.goto('/')
  await expect(door(page, 'Entrance')).toBeVisible()
  await expect(page.getByText('ZEMI', { exact: true })).toBeVisible()
  await page.clock.runFor(10_000)
  await expect(page.getByText('ZEMI', { exact: true })).toBeHidden()
  await expect(door(page, 'Entrance')).toBeVisible()
})

test('a second tap opens no door on what the first one leads to, leads back to or uncovers', async ({
  page,
}) => {
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click()
  const test = page.getByRole('button', { name: 'Open to test: Entrance' })
  const comes = async () => {
    await expect.poll(() => page.clock.runFor(20).then(() => test.isVisible())).toBe(true)
    expect(await takesTouches(test)).toBe(false)
    await page.clock.runFor(400)
    expect(await takesTouches(test)).toBe(true)
  }
  await page.clock.install()
  await page.goto('/devices')
  await expect(page.getByRole('button', { name: /^Entrance/ })).toBeVisible()
  await page.clock.pauseAt(Date.now() + 60_000)
  await press(/^Entrance/)
  await comes()
  await press(/^Advanced/)
  await expect(test).toBeHidden()
  await page.clock.runFor(400)
  await press('Back')
  await comes()
  await press(/Add a door/)
  await page.clock.runFor(1000)
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  await comes()
  const data = { kind: 'alarm', event: 'open', deviceId: 5, alarmAt: new Date().toISOString() }
  const notice = { id: 'alarm', title: 'Alarm', body: 'Parking', data }
  await page.evaluate(notice => simulatedPhone.notices.arrive(notice), notice)
  await page.clock.runFor(1000)
  await press('Seen')
  await comes()
})

test('a second tap reaches neither the tabs nor what lies on them, but doors can be held at once', async ({
  page,
}) => {
  const tab = (name: string) => page.getByRole('tab', { name })
  const dialog = page.getByRole('dialog')
  await page.clock.install()
  await page.goto('/people')
  const person = page.getByRole('button', { name: /^R?Reza Amini/ })
  await expect(person).toBeVisible()
  await page.clock.pauseAt(Date.now() + 60_000)
  await page.getByRole('button', { name: 'New list' }).click()
  await page.clock.runFor(1000)
  await dialog.getByRole('button', { name: 'Cancel' }).click()
  await expect.poll(() => page.clock.runFor(20).then(() => dialog.isVisible())).toBe(false)
  const canPress = () => Promise.all([person, tab('Home')].map(takesTouches))
  expect(await canPress()).toEqual([false, false])
  await page.clock.runFor(400)
  expect(await canPress()).toEqual([true, true])

  await tab('Home').click()
  const entrance = door(page, 'Entrance')
  await expect.poll(() => page.clock.runFor(20).then(() => entrance.isVisible())).toBe(true)
  expect(await takesTouches(entrance)).toBe(true)

  // Also right after another page has gone.
  const devices = page.getByRole('heading', { name: 'Devices' })
  await page.evaluate(() => simulatedPhone.openLink('zemi://devices'))
  await expect.poll(() => page.clock.runFor(20).then(() => devices.isVisible())).toBe(true)
  await page.clock.runFor(1000)
  await page.getByRole('button', { name: 'Back' }).click()
  await expect.poll(() => page.clock.runFor(20).then(() => devices.isVisible())).toBe(false)
  expect(await Promise.all([entrance, tab('People')].map(takesTouches))).toEqual([true, false])
})

test.describe('with the app lock', () => {
  test.use({ settings: { appLock: true } })

  test('no page shows before the phone knows who holds it, nor after a minute away', async ({ page }) => {
    await page.clock.install()
    await page.goto('/devices')
    await expect(isMe(page)).toBeVisible()
    const title = page.getByText('My devices')
    await expect(title).toBeHidden()
    await page.getByRole('button', { name: 'Cancel' }).click()
    await expect(lockScreen(page)).toBeVisible()
    await page.getByRole('button', { name: 'Unlock' }).click()
    await isMe(page).click()
    await expect(title).toBeVisible()

    await leaveFor(page, 50_000)
    await expect(title).toBeVisible()
    await expect(isMe(page)).toBeHidden()

    await leaveFor(page, 60_000)
    await expect(isMe(page)).toBeVisible()
    await expect(title).toBeHidden()
    await isMe(page).click()
    await expect(title).toBeVisible()
  })

  test('the next one to sign in finds nothing of the last, whose hubs were just being loaded', async ({
    page,
    world,
  }) => {
    await page.goto('/')
    await isMe(page).click()
    await expect(door(page, 'Entrance')).toBeVisible()
    const stored = () => page.evaluate(() => JSON.stringify(localStorage))
    await expect.poll(stored).toContain('Building')

    await page.clock.install()
    await world.disturb('GET /devices/', { lateMs: 3000 })
    await leaveFor(page, 60_000)
    await page.getByRole('button', { name: 'Cancel' }).click()
    await page.getByRole('button', { name: 'Sign out' }).click()

    const number = page.getByPlaceholder('0912 345 6789')
    await expect(number).toBeVisible()
    await expect.poll(stored).not.toMatch(/Building|Sara|Yas Alley/)
    await number.fill(NEDA)
    await number.press('Enter')
    await enterCode(page, () => world.codeFor(NEDA))
    await isMe(page).click()
    await expect(door(page, 'Parking')).toBeVisible()
    await expect
      .poll(async () => (await world.seen('GET /devices/')).every(({ status }) => status !== null))
      .toBe(true)
    await expect(door(page, 'Entrance')).toBeHidden()
    expect(await page.evaluate(() => localStorage.getItem('secure.module-cache'))).not.toContain('Building')
  })
})
