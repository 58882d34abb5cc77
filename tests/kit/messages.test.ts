import { expect, test } from '../test'
import { openFrozen, pass } from './frozen'

test('a toast stays while the seconds until the next opening run down beside it', async ({ page }) => {
  await openFrozen(page, '/messages', 'Toast')
  const toast = page.getByRole('status')
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const wait = 'Please wait 2s before unlocking again'
  await press('Cooldown')
  await expect(toast).toHaveText(wait)
  await press('Toast')
  await expect(toast).toHaveText(`Command sent to Building${wait}`)
  // A screen reader would say each second anew.
  await expect(page.getByText(wait)).toHaveAttribute('aria-live', 'off')
  await pass(page, 500)
  await expect(toast).toContainText('wait 1s')
  await pass(page, 1000)
  await expect(toast).toHaveText('Command sent to Building')
  await pass(page, 2000)
  await expect(toast).toBeEmpty()
})

test('an unlock that failed offers one way on: what mends it, else another try', async ({ page }) => {
  await openFrozen(page, '/messages', 'Toast')
  const dialog = page.getByRole('dialog')
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  for (const [result, title, buttons, says] of [
    ['Not sent', 'Command not sent', ['Close', 'Try again'], 'Tried again'],
    ['Bluetooth off', 'Command not sent', ['Close', 'Open settings'], 'Settings opened'],
    ['Unknown', 'Check the door first', ['Close'], ''],
  ] as const) {
    await press(result)
    await expect(dialog).toHaveAccessibleName(title)
    await expect(dialog.getByRole('button')).toHaveText([...buttons])
    await pass(page, 400)
    await dialog.getByRole('button').last().click()
    await expect(dialog).toBeHidden()
    await expect(page.getByRole('status')).toHaveText(says)
    await pass(page, 5000)
  }
})

test.describe('with large text on a small phone', () => {
  test.use({ lang: 'fa', textSize: 2, viewport: { width: 360, height: 640 } })

  test('several notices at once can be read from the first to the last', async ({ page }) => {
    await openFrozen(page, '/messages', 'Toast')
    await page.getByRole('button', { name: 'Old codes' }).click()
    await pass(page, 500)
    await expect(page.getByRole('status').getByText('Reza Amini')).toBeInViewport({ ratio: 1 })
  })
})
