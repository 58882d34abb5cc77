import type { Page } from '@playwright/test'
import { fa } from '../src/i18n/dictionaries/dictionary'
import type { Settings } from '../src/settings/settings-store'
import { enterCode, expect, isMe, leaveFor, test } from './test'

const SARA = '989121110001'
const NEW_PERSON = '989121112233'

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

/** What the phone keeps of the settings. */
const stored = (page: Page): Promise<Settings> =>
  page.evaluate(() => JSON.parse(localStorage.getItem('zemi-settings') ?? '{}').state)

test.describe('on a phone that speaks Persian', () => {
  test.use({ lang: 'fa' })

  test('a new person gets English, the dark look and the app lock, and leaves for another account', async ({
    page,
    world,
  }) => {
    await page.clock.install()
    await page.goto('/')
    await page.getByPlaceholder(fa['login.phone.placeholder']).fill(NEW_PERSON)
    await press(page, fa['common.continue'])
    await enterCode(page, () => world.codeFor(NEW_PERSON), fa['signup.code'])
    await page.getByPlaceholder(fa['reg.username']).fill('Mina')
    await page.getByRole('checkbox').click({ position: { x: 10, y: 10 } })
    await press(page, fa['common.continue'])
    await press(page, fa['setPw.skip'])
    await press(page, fa['onb.skip'])
    await page.getByPlaceholder(fa['house.name.placeholder']).fill('Yas 12')
    await page.getByPlaceholder(fa['house.address.placeholder']).press('Enter')

    await page.getByRole('tab', { name: fa['tab.settings'] }).click()
    await expect(page.getByText('۰۹۱۲ ۱۱۱ ۲۲۳۳')).toBeVisible()
    await press(page, 'English')
    await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible()
    await expect(page.getByText('0912 111 2233')).toBeVisible()
    await press(page, 'Dark')
    await expect(page.locator('body')).toHaveCSS('background-color', 'rgb(11, 18, 32)')

    const lock = page.getByRole('switch', { name: 'Lock the app' })
    await lock.click()
    await isMe(page).click()
    await expect(lock).toBeChecked()
    await leaveFor(page, 60_000)
    await expect(lock).toBeHidden()
    await isMe(page).click()

    await press(page, 'Sign out')
    await page.getByRole('dialog').getByRole('button', { name: 'Sign out' }).click()
    const number = page.getByPlaceholder('0912 345 6789')
    await number.fill(SARA)
    await number.press('Enter')
    await enterCode(page, () => world.codeFor(SARA))
    await isMe(page).click()
    await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible()
    await page.getByRole('tab', { name: 'Settings' }).click()
    await expect(page.getByText('Sara Amini')).toBeVisible()
    expect(await world.seen('POST /auth/logout/')).toHaveLength(1)
  })
})

test.describe('with doors that open by themselves', () => {
  test.use({ signedInAs: SARA, settings: { bleMode: 'auto' } })

  test('which one and from how far holds once it is saved', async ({ page }) => {
    const method = page.getByRole('button', { name: 'Unlock method' })
    const garage = page.getByRole('radio', { name: 'Garage' })
    const slider = page.getByRole('slider')
    const edit = async () => {
      await method.click()
      await expect(slider).toBeVisible()
    }
    await page.goto('/profile')

    await edit()
    await garage.click()
    await press(page, 'Back')
    await edit()
    await expect(garage).not.toBeChecked()
    await garage.click()
    await press(page, 'Save')
    // The default lies between two stops of the slider, which nobody has touched.
    await expect.poll(() => stored(page)).toMatchObject({ nearTarget: 'garage', rssiThreshold: -70 })

    await edit()
    await expect(garage).toBeChecked()
    await slider.hover()
    const { x, y, width, height } = (await slider.boundingBox())!
    await page.mouse.move(x + (width * 2) / 3, y + height / 2)
    await page.mouse.down()
    await page.mouse.move(x, y + height / 2, { steps: 5 })
    await page.mouse.up()
    await press(page, 'Save')
    await expect.poll(async () => (await stored(page)).rssiThreshold).toBe(-55)
  })
})

test.describe('in the inbox', () => {
  test.use({ signedInAs: SARA })

  test('notices are new until the page is left, not while another one covers it', async ({ page }) => {
    const update = page.getByText('Zemi Hub software update')
    const markRead = page.getByRole('button', { name: 'Mark all as read' })
    const open = () => press(page, 'Notifications')
    await page.goto('/')

    await open()
    await update.click()
    await expect(page).toHaveURL(/firmware-update/)
    await page.goBack()
    await expect(page).toHaveURL('/notifications')
    await expect(markRead).toBeVisible()
    await press(page, 'Back')
    await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible()

    await open()
    await expect(page.getByText('Open command sent').first()).toBeVisible()
    await expect(markRead).toBeHidden()
    await expect(update).toBeHidden()
  })
  test('notices that had not come when somebody looked stay new', async ({ page }) => {
    const nothing = page.getByText('No notifications yet')
    let answer = () => {}
    const answered = new Promise<void>(resolve => {
      answer = resolve
    })
    await page.route(/\/devices\/$/, async route => {
      await answered
      await route.continue()
    })
    await page.goto('/notifications')
    await expect(page.getByRole('progressbar')).toBeVisible()
    await expect(nothing).toBeHidden()
    await press(page, 'Back')
    await expect(page.getByRole('tab', { name: 'Home' })).toBeVisible()
    answer()
    await press(page, 'Notifications')
    await expect(page.getByRole('button', { name: 'Mark all as read' })).toBeVisible()
    await expect(page.getByText('Open command sent').first()).toBeVisible()
  })
})
