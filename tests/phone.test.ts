import { expect, test } from './test'

test('a closed app opens at the page of a link, and a tap on a notice brings it back', async ({ page }) => {
  const number = page.getByPlaceholder('0912 345 6789')
  const closeApp = async () => {
    await page.evaluate(() => simulatedPhone.closeApp())
    await page.waitForFunction(() => globalThis.simulatedPhone?.launch)
  }
  await page.goto('/')
  await expect(number).toBeVisible()

  await closeApp()
  await page.evaluate(() => simulatedPhone.openLink('zemi://privacy'))
  await expect(page.getByText('Your rights and contact')).toBeVisible()
  await page.evaluate(() => simulatedPhone.openLink('zemi://terms'))
  await expect(page.getByText('Acceptable use')).toBeVisible()

  await closeApp()
  await page.evaluate(() => {
    simulatedPhone.set({ granted: ['notifications'] })
    simulatedPhone.notices.arrive({ title: 'The door was opened', body: null })
    simulatedPhone.notices.press(simulatedPhone.notices.listed[0]!.id)
  })
  await expect(number).toBeVisible()
})
