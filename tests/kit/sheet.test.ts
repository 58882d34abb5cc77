import type { Page } from '@playwright/test'
import { expect, test } from '../test'
import { openFrozen, pass } from './frozen'

const sheet = (page: Page) => page.getByRole('dialog', { name: 'House options' })

test.beforeEach(async ({ page }) => {
  await openFrozen(page)
  await page.getByRole('button', { name: 'Add a house' }).click()
  await pass(page, 1000)
  await expect(sheet(page)).toBeInViewport({ ratio: 0.95 })
})

/** Slowly, so that the distance decides and not the speed. */
async function drag(page: Page, distance: number) {
  const box = await sheet(page).boundingBox()
  if (!box) throw new Error('No sheet on the page')
  const x = box.x + box.width / 2
  await page.mouse.move(x, box.y + 12)
  await page.mouse.down()
  for (let moved = 20; moved <= distance; moved += 20) {
    await page.mouse.move(x, box.y + 12 + moved)
    await pass(page, 100)
  }
  await page.mouse.up()
  await pass(page, 1000)
}

test('a sheet closes on a long drag and stays on a short one', async ({ page }) => {
  await drag(page, 80)
  await expect(sheet(page)).toBeInViewport({ ratio: 0.95 })
  await drag(page, 160)
  await expect(sheet(page)).toHaveCount(0)
})

test('a screen reader finds what is in a sheet, not the page behind it', async ({ page }) => {
  const add = page.getByRole('button', { name: 'Add a house' })
  await expect(add).toHaveCount(0)
  await expect(sheet(page)).toBeFocused()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await pass(page, 1000)
  await expect(add).toBeFocused()
})

test('a sheet closes on the back button', async ({ page, world }) => {
  await world.pressBack()
  await expect(async () => {
    await pass(page, 1000)
    await expect(sheet(page)).toHaveCount(0, { timeout: 100 })
  }).toPass()
})

test('a sheet shows and hides at once where motion is reduced', async ({ page, world }) => {
  await world.setPhone({ reduceMotion: true })
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect(sheet(page)).toHaveCount(0)
})

test('all of a sheet can be reached on a small screen', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 240 })
  const cancel = page.getByRole('button', { name: 'Cancel' })
  await expect(cancel).not.toBeInViewport()
  await sheet(page).getByText('Owner').hover()
  await page.mouse.wheel(0, 500)
  await expect(cancel).toBeInViewport({ ratio: 1 })
})

test('a sheet is away while another page covers its own', async ({ page, world }) => {
  await sheet(page).getByRole('button', { name: 'Owner' }).click()
  await pass(page, 1000)
  await expect(page.getByRole('slider')).toBeVisible()
  await expect(sheet(page)).toHaveCount(0)
  await world.pressBack()
  await expect(page.getByRole('slider')).toHaveCount(0)
  await pass(page, 1000)
  await expect(sheet(page)).toBeInViewport({ ratio: 0.95 })
})
