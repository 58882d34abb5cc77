import type { Page } from '@playwright/test'
import { expect, test } from '../test'
import { openFrozen, pass } from './frozen'

/** How the first drawn door looks now. */
const look = async (page: Page) => (await page.getByRole('img').first().screenshot()).toString('base64')

for (const reduceMotion of [false, true]) {
  test(`a drawn door ${reduceMotion ? 'stands open at once where motion is reduced' : 'swings open'}`, async ({
    page,
    world,
  }) => {
    await openFrozen(page, '/doors', 'Door open')
    await world.setPhone({ reduceMotion })
    await pass(page, 1000)
    const closed = await look(page)
    await page.getByRole('button', { name: 'Door open' }).click()
    await expect(page.getByRole('img', { name: 'Door open' }).first()).toBeVisible()
    await pass(page, 50)
    const soon = await look(page)
    await pass(page, 1000)
    const open = await look(page)
    expect(open).not.toBe(closed)
    expect(soon === open).toBe(reduceMotion)
  })
}
