import type { Page } from '@playwright/test'
import { enterCode, expect, expectSaid, test } from './test'

const SARA = '989121110001' // owns the house and its hubs
const REZA = '989121110002' // lives there

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

test.describe('an owner', () => {
  test.use({ signedInAs: SARA })

  test('replaces a forgotten password with the first of two codes', async ({ page, world }) => {
    const forgot = page.getByRole('button', { name: 'Forgot your password?' })
    const password = async () => (await world.look()).people.find(({ phone }) => phone === SARA)?.password
    await page.goto('/profile')
    await press(page, 'Password')
    await forgot.click()
    await expect(page.getByText('We sent a code to')).toBeVisible()
    const code = await world.codeFor(SARA)
    await press(page, 'Back')
    await forgot.click()
    await expect(page.getByText('A code was already sent')).toBeVisible()
    await enterCode(page, async () => code)
    await expect(page.getByRole('timer')).toHaveText(/^(10:00|9:5\d)$/)
    await page.getByPlaceholder('New password', { exact: true }).fill('open sesame')
    await page.getByPlaceholder('Repeat the new password').fill('open sesame')
    await press(page, 'Change password')
    await expectSaid(page, 'Password updated')
    await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible()
    expect(await password()).toBe('open sesame')
  })

  test('reads the name that was saved, not what was typed meanwhile', async ({ page, world }) => {
    const lastName = page.getByLabel('Last name')
    await page.goto('/edit-profile')
    await lastName.fill('Rad')
    await world.disturb('PATCH /auth/me/', { lateMs: 2000 })
    await press(page, 'Save changes')
    await lastName.press('x')
    await expectSaid(page, 'Profile updated')
    await expect(lastName).toHaveValue('Rad')
    expect((await world.look()).people.map(({ name }) => name)).toContain('Sara Rad')
  })

  test('takes another number, and is told what stands in the way of leaving', async ({ page, world }) => {
    const number = '989121112233'
    await page.goto('/profile')
    await press(page, 'Edit')
    await press(page, 'Change number')
    await expect(page.getByRole('button', { name: 'Save changes' })).toBeDisabled()
    await page.getByPlaceholder('New mobile number').fill('0912 111 2233')
    await press(page, 'Send code')
    await enterCode(page, () => world.codeFor(number))
    await press(page, 'Verify')
    await expectSaid(page, 'Mobile number updated')
    await expect(page.getByRole('button', { name: 'Change number' })).toBeVisible()
    expect((await world.look()).people).toContainEqual(expect.objectContaining({ phone: number }))

    await press(page, 'Delete account')
    await expect(page.getByText('You are the only owner of this device.')).toHaveCount(2)
    await expect(page.getByRole('button', { name: 'Delete my account' })).toBeHidden()
    await page.getByRole('button', { name: 'Yas Alley' }).click()
    await expect(page.getByRole('button', { name: /^Neda Karimi/ })).toBeVisible()
  })
})

test.describe('somebody who lives there', () => {
  test.use({ signedInAs: REZA })

  test('deletes the account, and reads that it is done', async ({ page, world }) => {
    await page.goto('/')
    await page.getByRole('tab', { name: 'Settings' }).click()
    await press(page, 'Edit')
    await press(page, 'Delete account')
    await page.getByPlaceholder('Current password').fill('reza-home')
    await press(page, 'Delete my account')
    const question = page.getByRole('dialog')
    await question.getByRole('checkbox').click({ position: { x: 10, y: 10 } })
    await question.getByRole('button', { name: 'Delete' }).click()
    await expect(page.getByText('Your account was deleted')).toBeVisible()
    expect((await world.look()).people.map(({ phone }) => phone)).not.toContain(REZA)
  })
})
