import { expect, middle, test } from '../test'
import { openFrozen, pass } from './frozen'

test('the second of two quick presses is no answer to the question between them', async ({ page }) => {
  await openFrozen(page, '/people', 'Delete my account')
  await page.getByRole('button', { name: 'Confirm' }).click()
  const dialog = page.getByRole('dialog')
  const { x, y } = await middle(dialog.getByRole('button', { name: 'Confirm' }))
  const press = () => page.mouse.click(x, y)
  await press()
  await expect(dialog).toBeVisible()
  await pass(page, 400)
  await press()
  await expect(dialog).toBeHidden()
})

test('a grave step wants its tick at every opening', async ({ page, world }) => {
  await page.goto('/people')
  const opener = page.getByRole('button', { name: 'Delete my account' })
  const dialog = page.getByRole('dialog', { name: 'Delete your account?' })
  const tick = dialog.getByRole('checkbox', { name: 'I understand this cannot be undone' })
  const remove = dialog.getByRole('button', { name: 'Delete' })

  const leave = [() => dialog.getByRole('button', { name: 'Cancel' }).click(), () => world.pressBack()]
  for (const close of leave) {
    await opener.click()
    await expect(dialog).toBeFocused()
    await expect(tick).not.toBeChecked()
    await expect(remove).toBeDisabled()
    await tick.press('Space')
    await expect(remove).toBeEnabled()
    await close()
    await expect(dialog).toHaveCount(0)
    await expect(opener).toBeFocused()
  }
  await expect(page).toHaveURL(/people$/)
})

test('a pasted code keeps all its digits', async ({ page }) => {
  await page.goto('/controls')
  const code = page.getByLabel('Enter a code.')
  for (const pasted of ['123 45', '۱۲۳-۴۵', 'Code: 123456']) {
    await code.fill('')
    await code.focus()
    await page.keyboard.insertText(pasted)
    await expect(code).toHaveValue('12345')
  }
})

test('a toggle is on at the end of its line', async ({ page }) => {
  const toggle = page.getByRole('switch', { checked: true }).first()
  const knobIsRight = async () => (await middle(toggle.locator('div').last())).x > (await middle(toggle)).x

  await page.goto('/controls')
  expect(await knobIsRight()).toBe(true)
  await page.evaluate(() => localStorage.setItem('zemi-lang', '{"state":{"lang":"fa"},"version":0}'))
  await page.reload()
  await expect(page.getByText('روشن')).toBeVisible()
  expect(await knobIsRight()).toBe(false)
})

test('a screen reader hears which of several is chosen', async ({ page }) => {
  await page.goto('/controls')
  const chosen = page.getByRole('button', { pressed: true })
  await expect(chosen).toHaveText(['System'])
  await page.getByRole('button', { name: 'Dark' }).click()
  await expect(chosen).toHaveText(['Dark'])
})
