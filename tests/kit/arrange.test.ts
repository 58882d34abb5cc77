import type { Page } from '@playwright/test'
import { expect, middle, test } from '../test'
import { openFrozen, pass } from './frozen'

test.beforeEach(({ page }) => openFrozen(page, '/arrange', 'Remove'))

const expectResult = (page: Page, orders: number, opened: number, order: string) =>
  expect(page.getByText(/^Done: /)).toHaveText(`Done: ${orders} · Hold: ${opened} · ${order}`)

async function above(page: Page, name: string) {
  const box = await page.getByText(name, { exact: true }).first().boundingBox()
  if (!box) throw new Error(`No "${name}" on the page`)
  return { x: box.x + box.width / 2, y: box.y - 50 }
}

async function lift(page: Page, name: string) {
  const { x, y } = await above(page, name)
  await page.mouse.move(x, y)
  await page.mouse.down()
  await pass(page, 650)
  await expect(page.getByRole('button', { name: 'Done' })).toBeVisible()
  await pass(page, 500)
}

test('a tile that is held and dragged to the end gives one new order', async ({ page }) => {
  await lift(page, 'Front door')
  const { x, y } = await above(page, 'Shop')
  await page.mouse.move(x, y, { steps: 10 })
  await pass(page, 500)
  await expectResult(page, 0, 0, 'building home parking shop')
  await page.mouse.up()
  await pass(page, 500)
  await expectResult(page, 1, 0, 'home parking shop building')
})

test('whoever holds the control of a tile opens its door and lifts nothing', async ({ page }) => {
  const dial = await page.getByRole('button', { name: 'Hold to unlock home' }).boundingBox()
  if (!dial) throw new Error('No dial on the page')
  await page.mouse.move(dial.x + 30, dial.y + 30)
  await page.mouse.down()
  await pass(page, 2000)
  await page.mouse.move(dial.x - 100, dial.y + 150, { steps: 5 })
  await page.mouse.up()
  await pass(page, 500)
  await expectResult(page, 0, 1, 'building home parking shop')
  await expect(page.getByRole('button', { name: 'Done' })).toHaveCount(0)
})

for (const [where, away] of [
  ['on the control of a tile', { x: 30, y: 0 }],
  ['beside it', { x: 30, y: -60 }],
] as const)
  test(`a second finger ${where} lifts nothing either`, async ({ page }) => {
    const { x, y } = await middle(page.getByRole('button', { name: 'Hold to unlock home' }))
    const fingers = [
      { x: x - 15, y, id: 0 },
      { x: x - 15 + away.x, y: y + away.y, id: 1 },
    ]
    const screen = await page.context().newCDPSession(page)
    for (const count of [1, 2]) {
      const touchPoints = fingers.slice(0, count)
      await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
      await pass(page, where === 'beside it' ? 800 : 300)
    }
    await pass(page, 2000)
    await expectResult(page, 0, where === 'beside it' ? 1 : 0, 'building home parking shop')
    await expect(page.getByRole('button', { name: 'Done' })).toHaveCount(0)
  })

test('a drag ends when a door goes meanwhile, without a new order', async ({ page }) => {
  await page.getByRole('button', { name: 'Remove' }).click()
  await lift(page, 'Parking')
  await page.mouse.move(300, 250, { steps: 10 })
  await pass(page, 1500)
  await expectResult(page, 0, 0, 'home parking shop')
  const resting = await above(page, 'Parking')
  await page.mouse.move(200, 500, { steps: 10 })
  await pass(page, 500)
  expect(await above(page, 'Parking')).toEqual(resting)
  await page.mouse.up()
  await pass(page, 500)
  await expectResult(page, 0, 0, 'home parking shop')
})
