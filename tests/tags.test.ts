import { expect, test } from './test'

test.use({ signedInAs: '989121110002', lang: 'en' })

const GARAGE = '50e5fa38'
const STICKER = '04A1B2C3D4E5F6'

test('a sticker opens the garage with the app closed, once it was bound by somebody who could see it', async ({
  page,
  world,
}) => {
  const touch = (uid: string) => page.evaluate(uid => simulatedPhone.nativeUnlock.touchTag(uid), uid)
  const bound = page.getByText('Tag ready')
  await page.goto('/nfc-tags')
  await page.getByRole('button', { name: 'Add a tag' }).click()
  await page.getByRole('button', { name: 'Parking' }).click()
  const waiting = page.getByText('Waiting for the tag…')
  await expect(waiting).toBeVisible()
  await touch('08A1B2C3')
  await expect(page.getByRole('alert')).toContainText('bank cards')
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(waiting).toBeVisible()

  await page.evaluate(() => simulatedPhone.set({ appState: 'background' }))
  await touch(STICKER)
  await page.evaluate(() => simulatedPhone.set({ appState: 'active' }))
  await expect(waiting).toBeVisible()
  await expect(bound).toBeHidden()
  await touch(STICKER)
  await expect(bound).toBeVisible()
  await page.getByRole('textbox', { name: 'Name' }).fill('Dashboard')
  await page.getByRole('button', { name: 'Done' }).click()
  await expect(page.getByText('Opens: Parking')).toBeVisible()
  await expect(page.getByText('Dashboard')).toBeVisible()
  await page.waitForFunction(() => simulatedPhone.nativeUnlock.kept.tags?.includes('04A1B2C3D4E5F6'))

  await page.evaluate(() => simulatedPhone.closeApp())
  await page.waitForFunction(() => globalThis.simulatedPhone?.launch)
  await touch(STICKER)
  await expect.poll(() => world.pulses(GARAGE)).toMatchObject([{ opcode: 1 }])
})
