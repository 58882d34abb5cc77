import type { Page } from '@playwright/test'
import { expect, test } from './test'

test.use({ signedInAs: '989121110001' })

const ENTRANCE = '40d3e521'
const GARAGE = '50e5fa38'

const alarmIn = (page: Page) => page.getByRole('alertdialog').filter({ hasText: 'Entrance opened.' })
const armed = (page: Page) => page.getByRole('switch', { name: 'Door alarm' })

async function arm(page: Page) {
  await page.goto('/')
  await page.getByRole('button', { name: 'Entrance' }).first().click()
  await armed(page).click()
  await page.getByRole('button', { name: 'Turn on alarm' }).click()
  await expect(armed(page)).toBeChecked()
}

test('an armed door that opens raises one alarm, and can be disarmed there', async ({ page, world }) => {
  await arm(page)
  await world.moveDoor(ENTRANCE, true)
  await expect(alarmIn(page)).toBeVisible()
  await page.getByRole('button', { name: 'Turn off the alarm' }).click()
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
  await expect(armed(page)).not.toBeChecked()
})

test('whoever presses twice ends one alarm, and sees that of the other door', async ({ page, world }) => {
  await arm(page)
  const alarmAt = new Date(Date.now() - 10_000).toISOString()
  const data = { kind: 'alarm', event: 'open', deviceId: 5, door: 'Parking', alarmAt }
  const notice = { id: 'parking', title: 'Alarm', body: 'Parking', data }
  await page.evaluate(notice => simulatedPhone.notices.arrive(notice), notice)
  await expect(page.getByText('Parking opened.')).toBeVisible()
  await world.moveDoor(ENTRANCE, true)
  await expect(alarmIn(page)).toBeVisible()
  await page.getByRole('button', { name: 'Seen' }).dblclick({ delay: 50 })
  await expect(page.getByText('Parking opened.')).toBeVisible()
  await page.getByRole('button', { name: 'Seen' }).click()
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
})

test('the notice of an alarm opens the closed app at it, once', async ({ page, world }) => {
  await arm(page)
  const closeApp = async () => {
    await page.evaluate(() => simulatedPhone.closeApp())
    await page.waitForFunction(() => globalThis.simulatedPhone?.launch)
  }
  await page.evaluate(() => simulatedPhone.set({ appState: 'background' }))
  await world.moveDoor(ENTRANCE, true)
  await page.waitForFunction(() => simulatedPhone.notices.listed.length > 0)
  await closeApp()
  await page.evaluate(() => simulatedPhone.notices.press(simulatedPhone.notices.listed[0]!.id))
  await expect(alarmIn(page)).toBeVisible()
  await page.getByRole('button', { name: 'Seen' }).click()
  await expect(page.getByRole('alertdialog')).toHaveCount(0)

  await closeApp()
  await page.evaluate(() => simulatedPhone.openApp())
  await expect(page.getByText(/^Open since/)).toBeVisible()
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
})

test.describe('on a phone that would miss the alarm', () => {
  test.use({ settings: { notifPrefs: { alarm: false } } })

  test('the person is led to all that it needs before it is on', async ({ page }) => {
    const needs = page.getByRole('dialog', { name: 'Before you turn on the door alarm' })
    const fix = (need: string) => needs.getByRole('button', { name: `Fix: ${need}` })
    const openNeeds = async () => {
      await page.getByRole('button', { name: 'Entrance' }).first().click()
      await armed(page).click()
    }
    await page.goto('/')
    await openNeeds()
    await fix('Notifications on').click()
    await expect(page.getByRole('heading', { name: 'Notifications' })).toBeVisible()
    await armed(page).click()
    await expect(armed(page)).toBeChecked()
    await page.getByRole('button', { name: 'Back' }).click()

    await page.evaluate(() => simulatedPhone.set({ granted: [] }))
    await openNeeds()
    await fix('Notifications on').click()
    await expect(fix('Notifications on')).toHaveCount(0)
    await fix('No battery restriction').click()
    await page.evaluate(() => simulatedPhone.set({ appState: 'background' }))
    await page.evaluate(() => simulatedPhone.set({ appState: 'active' }))
    await expect(needs.getByRole('button', { name: /^Fix/ })).toHaveCount(0)
    await expect(needs.getByText('Until every item')).toHaveCount(0)
    await needs.getByRole('button', { name: 'Turn on alarm' }).click()
    await expect(armed(page)).toBeChecked()
  })
})

test('a silent sensor is asked about once, and stays in sight on Home', async ({ page, world }) => {
  const question = page.getByRole('dialog', { name: 'Zemi Sense not responding' })
  await world.silenceSensor(ENTRANCE, true)
  await page.goto('/')
  await expect(question).toContainText('Zemi Sense on Entrance')
  await question.getByRole('button', { name: 'Later' }).click()
  await expect(question).toHaveCount(0)

  await world.silenceSensor(GARAGE, true)
  await page.reload()
  await expect(question).toContainText('Zemi Sense on Parking')
  await question.getByRole('button', { name: 'Later' }).click()
  await expect(page.getByText('No report from Zemi Sense in over 6 hours')).toHaveCount(2)
})
