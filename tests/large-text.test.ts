import { expect, test } from './test'

const ENTRANCE = '40d3e521'

test.use({ lang: 'fa', signedInAs: '989121110001', textSize: 2, viewport: { width: 360, height: 640 } })

test('with large text on a small phone the only door of a house can be held', async ({ page, world }) => {
  await world.addScene('second house')
  const villa = (await world.look()).things.find(({ name }) => name === 'Villa')!
  await page.goto('/')
  await page.getByRole('button', { name: 'خانه‌های شما' }).click()
  await page.getByRole('button', { name: 'Damavand' }).click()
  await expect(page.getByRole('button', { name: 'خانه‌های شما: Villa' })).toBeVisible()
  const hold = page.getByRole('button', { name: 'برای باز کردن Villa' })
  await expect(hold).toBeInViewport({ ratio: 0.9 })
  // Waits for the list of houses, which lies above the door while it closes.
  await hold.hover()
  await page.mouse.down()
  await expect.poll(() => world.pulses(villa.id)).toHaveLength(1)
  await page.mouse.up()
})

test('with large text on a small phone an alarm can be turned off', async ({ page, world }) => {
  const alarm = page.getByRole('switch', { name: 'هشدار در' })
  await page.goto('/')
  // Small letters fit everywhere: they grow only while metro.config.js finds the files that it replaces.
  await expect(page.getByText('مشاهدهٔ همه')).toHaveCSS('font-size', '24px')
  await page.getByRole('button', { name: 'در ورودی' }).first().click()
  await alarm.click()
  await page.getByRole('button', { name: 'روشن کردن هشدار' }).click()
  await expect(alarm).toBeChecked()
  await world.moveDoor(ENTRANCE, true)
  // In sight without scrolling.
  const turnOff = page.getByRole('button', { name: 'خاموش کردن هشدار' })
  await expect(turnOff).toBeInViewport({ ratio: 0.9 })
  await turnOff.click()
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
})
