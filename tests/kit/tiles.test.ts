import type { Locator, Page } from '@playwright/test'
import { expect, middle, test } from '../test'
import { openFrozen, pass } from './frozen'

const open = (page: Page, doors: string) => openFrozen(page, `/tiles?doors=${doors}`, 'Yard')

const expectCalls = (page: Page, calls: string) =>
  expect(page.getByText(/^Calls:/)).toHaveText(`Calls: ${calls}`.trim())

async function press(page: Page, control: Locator, ms: number) {
  const { x, y } = await middle(control)
  await page.mouse.move(x, y)
  await page.mouse.down()
  await pass(page, ms)
  await page.mouse.up()
  await pass(page, 20)
}

for (const { home, doors, control, called } of [
  { home: 'of a single door', doors: '1', control: 'Hold to unlock Entrance', called: 'open' },
  { home: 'of two', doors: '1,3', control: 'Hold Stop for Gate', called: 'button 2' },
  { home: 'of four', doors: '1,2,3,4', control: 'Lock · Car', called: 'lock' },
  { home: 'in a list', doors: '1,2,3,4,5,6', control: 'Hold to unlock Sun shop', called: 'open' },
]) {
  test(`the control ${home} wants a hold and acts once for each`, async ({ page }) => {
    await open(page, doors)
    const button = page.getByRole('button', { name: control, exact: true })
    await press(page, button, 100)
    await expectCalls(page, 'touch')
    await press(page, button, 3000)
    await expectCalls(page, `touch, touch, ${called}`)
  })
}

test('a tap says how to open, for two seconds after the last one', async ({ page }) => {
  await open(page, '1')
  const button = page.getByRole('button', { name: 'Hold to unlock Entrance' })
  const hint = page.getByText('Hold to open')
  await press(page, button, 100)
  await expect(hint).toBeVisible()
  await pass(page, 1400)
  await press(page, button, 100)
  await pass(page, 1800)
  await expect(hint).toBeVisible()
  await pass(page, 300)
  await expect(hint).toHaveCount(0)
})

test('a page that is scrolled by the button of a gate leaves the gate alone', async ({ page, context }) => {
  await page.setViewportSize({ width: 390, height: 500 })
  await open(page, '3')
  const row = page.getByRole('button', { name: 'Hold Open for Gate' })
  await row.evaluate(element => element.scrollIntoView({ block: 'center' }))
  const { x, y } = await middle(row)
  const screen = await context.newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove', moved = 0) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x, y: y - moved }] })
  await touch('touchStart')
  for (let moved = 10; moved <= 120; moved += 10) await touch('touchMove', moved)
  await pass(page, 1000)
  await expectCalls(page, 'touch')
})

test('a tile that is lifted by its more button comes down where the finger leaves it at once', async ({
  page,
}) => {
  await open(page, '1,2')
  await press(page, page.getByRole('button', { name: 'More options · Entrance' }), 651)
  await expect(page.getByRole('button', { name: 'Done' })).toBeVisible()
  await expectCalls(page, 'order, more')
})

test('what runs for one door shows on its tile alone', async ({ page }) => {
  await open(page, '1,2')
  await press(page, page.getByRole('button', { name: 'Hold to unlock Entrance' }), 500)
  await expect(page.getByText('Sending remotely…')).toHaveCount(1)
  await pass(page, 1100)
  await expect(page.getByText('Sending remotely…')).toHaveCount(0)
})

test('a list keeps still while one of its doors is being opened', async ({ page }) => {
  await open(page, '1,2,3,4,5,6')
  const control = page.getByRole('button', { name: 'Hold to unlock Sun shop' })
  const place = await control.boundingBox()
  await press(page, control, 500)
  await pass(page, 400)
  await expect(page.getByText('Sending remotely…')).toBeVisible()
  expect(await control.boundingBox()).toEqual(place)
})

test('whoever holds a control again while its door is being opened moves no tile', async ({ page }) => {
  await open(page, '1,2')
  const button = page.getByRole('button', { name: 'Hold to unlock Entrance' })
  await press(page, button, 500)
  await press(page, button, 900)
  await expectCalls(page, 'touch, open')
})

for (const [meanwhile, change] of [
  ['its hub begins an update', 'Update the first'],
  ['another door takes its place', 'Next doors'],
] as const) {
  test(`a hold opens nothing when ${meanwhile}`, async ({ page }) => {
    await open(page, '1')
    const { x, y } = await middle(page.getByRole('button', { name: 'Hold to unlock Entrance' }))
    await page.mouse.move(x, y)
    await page.mouse.down()
    await pass(page, 300)
    await page.getByRole('button', { name: change }).dispatchEvent('click')
    await pass(page, 1000)
    await page.mouse.up()
    await expectCalls(page, 'touch')
  })
}
