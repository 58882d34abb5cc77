import { expect, test } from '../test'
import { openFrozen, pass } from './frozen'

test('whoever removes one of two doors is asked anew once it has become the only one', async ({ page }) => {
  await openFrozen(page, '/removal', 'Remove a door')
  const dialog = page.getByRole('dialog')
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await press('Another door goes soon')
  await press('Remove a door')
  await expect(dialog).toHaveAccessibleName('Remove door')
  await pass(page, 500)
  await dialog.getByRole('button', { name: 'Remove' }).click()
  await expect(dialog).toHaveAccessibleName('Read before removing')
  await pass(page, 2000)
  await dialog.getByRole('button', { name: 'Remove' }).click()
  await expect(dialog).toHaveAccessibleName('Remove the only door?')
  await expect(dialog.getByRole('button', { name: 'Remove' })).toBeDisabled()
})

test('a hub out of reach can be removed all the same, and the price is told', async ({ page }) => {
  await openFrozen(page, '/removal', 'Remove a door')
  await page.getByRole('button', { name: 'The hub is away' }).click()
  const dialog = page.getByRole('dialog')
  await expect(dialog).toContainText('no other Zemi Hub can take it')
  await expect(dialog.getByRole('button')).toHaveText(['Cancel', 'Try again', 'Remove anyway'])
})
