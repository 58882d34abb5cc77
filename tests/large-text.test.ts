import type { Locator } from '@playwright/test'
import { expect, test } from './test'

const ENTRANCE = '40d3e521'
const GARAGE = '50e5fa38'

test.use({ lang: 'fa', textSize: 2, viewport: { width: 360, height: 640 } })

/** Where a finger finds it, without scrolling. */
async function centreOf(control: Locator) {
  await expect(control).toBeInViewport({ ratio: 0.9 })
  const box = (await control.boundingBox())!
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

test.describe('who has one door', () => {
  test.use({ signedInAs: '989121110003' })

  test('can hold it with large text on a small phone', async ({ page, world }) => {
    await page.goto('/')
    const { x, y } = await centreOf(page.getByRole('button', { name: /^باز کردن/ }))
    await page.mouse.move(x, y)
    await page.mouse.down()
    await expect.poll(() => world.pulses(GARAGE)).toHaveLength(1)
    await page.mouse.up()
  })
})

test.describe('who owns the house', () => {
  test.use({ signedInAs: '989121110001' })

  test('can turn off an alarm with large text on a small phone', async ({ page, world }) => {
    await page.goto('/')
    await page.getByRole('button', { name: 'در ورودی' }).first().click()
    await page.getByRole('switch', { name: 'هشدار در' }).click()
    await page.getByRole('button', { name: 'روشن کردن هشدار' }).click()
    await expect(page.getByRole('switch', { name: 'هشدار در' })).toBeChecked()
    await world.moveDoor(ENTRANCE, true)
    const { x, y } = await centreOf(page.getByRole('button', { name: 'خاموش کردن هشدار' }))
    await page.mouse.click(x, y)
    await expect(page.getByRole('alertdialog')).toHaveCount(0)
  })
})
