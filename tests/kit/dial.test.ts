import type { Page } from '@playwright/test'
import { expect, middle, test } from '../test'
import { openFrozen, pass } from './frozen'

test.beforeEach(({ page }) => openFrozen(page))

const expectCounts = (page: Page, opened: number, tapped: number) =>
  expect(page.getByText(/^Done: /)).toHaveText(`Done: ${opened} · Try again: ${tapped}`)

const middleOfDial = (page: Page) => middle(page.getByRole('button', { name: 'Hold to unlock Front door' }))

async function hold(page: Page, ms: number, { slideBy = 0 } = {}) {
  const { x, y } = await middleOfDial(page)
  await page.mouse.move(x, y)
  await page.mouse.down()
  if (slideBy) await page.mouse.move(x + slideBy, y, { steps: 3 })
  await pass(page, ms)
  return async () => {
    await page.mouse.up()
    await pass(page, 1000)
  }
}

test('a door opens once after half a second, with the finger still down', async ({ page }) => {
  await (await hold(page, 499))()
  await expectCounts(page, 0, 0)

  const lift = await hold(page, 500)
  await expectCounts(page, 1, 0)
  await pass(page, 2500)
  await lift()
  await expectCounts(page, 1, 0)
})

test('a door opens once under a wet finger that loses the glass for a moment', async ({ page }) => {
  await hold(page, 3000)
  await page.mouse.up()
  await pass(page, 80)
  await page.mouse.down()
  await pass(page, 3000)
  await expectCounts(page, 1, 0)
  await page.mouse.up()
  await pass(page, 300)
  await hold(page, 500)
  await expectCounts(page, 2, 0)
})

test('the dial only explains itself to a quick tap', async ({ page }) => {
  await (await hold(page, 100))()
  await expectCounts(page, 0, 1)
})

test('a door opens under a finger that slides off, and not after it has lifted there', async ({ page }) => {
  await (await hold(page, 100, { slideBy: 150 }))()
  await expectCounts(page, 0, 0)
  await (await hold(page, 500, { slideBy: 150 }))()
  await expectCounts(page, 1, 0)
})

test('the dial lets go when the page scrolls under the finger', async ({ page, context }) => {
  await page.setViewportSize({ width: 390, height: 500 })
  const { x, y } = await middleOfDial(page)
  const screen = await context.newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove', moved = 0) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x, y: y - moved }] })
  await touch('touchStart')
  for (let moved = 10; moved <= 120; moved += 10) await touch('touchMove', moved)
  await pass(page, 1000)
  await expectCounts(page, 0, 0)
})

test('a door that was opened shows its lock again, also when another tab lay over it meanwhile', async ({
  page,
}) => {
  const lock = page.getByRole('button', { name: 'Hold to unlock Front door' }).locator('svg:has(rect)')
  const opacity = (value: string) => expect(lock.locator('..')).toHaveCSS('opacity', value)
  await opacity('1')
  await (await hold(page, 500))()
  await opacity('0')
  await page.getByRole('tab', { name: 'Settings' }).click()
  await pass(page, 5000)
  await page.getByRole('tab', { name: 'Home' }).click()
  await pass(page, 1000)
  await opacity('1')
})
