import type { Page } from '@playwright/test'
import { expect, test } from './test'

const BUILDING = '40d3e521'
const GARAGE = '50e5fa38'

test.use({ signedInAs: '989121110001' })

const home = (page: Page) => page.getByText('Yas Alley')

test.describe('with the app lock', () => {
  test.use({ settings: { appLock: true } })

  test('the notice of a near door opens it once, after the phone knows who holds it', async ({
    page,
    world,
  }) => {
    const isMe = page.getByRole('button', { name: 'It’s me' })
    const moves = async (id: string) => (await world.pulses(id)).length
    await world.move(BUILDING, -95)
    await world.move(GARAGE, -95)
    await page.goto('/')
    await isMe.click()
    await expect(home(page)).toBeVisible()

    await page.evaluate(() => simulatedPhone.closeApp())
    await page.waitForFunction(() => globalThis.simulatedPhone?.launch)
    // Nobody arrives at a door beside which the phone has begun to listen.
    await page.waitForTimeout(3500)
    await world.move(BUILDING, -60)
    await page.waitForFunction(() => simulatedPhone.notices.listed.some(({ id }) => id === 'near'))
    await page.evaluate(() => simulatedPhone.notices.press('near', 'unlock'))
    await expect(isMe).toBeVisible()
    expect(await moves(BUILDING)).toBe(0)
    await isMe.click()
    await expect.poll(() => moves(BUILDING)).toBe(1)
    await expect(home(page)).toBeVisible()

    await page.evaluate(() => simulatedPhone.set({ appState: 'background' }))
    await page.evaluate(() => simulatedPhone.set({ appState: 'active' }))
    await page.waitForTimeout(3000)
    expect([await moves(BUILDING), await moves(GARAGE)]).toEqual([1, 0])
  })
})

test.describe('with doors that open by themselves', () => {
  test.use({ settings: { bleMode: 'auto', nearTarget: 'ask', accountId: 1 } })

  test('whoever arrives at two doors chooses one, but not with a finger that was on its way', async ({
    page,
    world,
  }) => {
    await world.move(BUILDING, null)
    await world.move(GARAGE, -90)
    await page.goto('/')
    await expect(home(page)).toBeVisible()
    await page.evaluate(() => {
      const press = () => {
        const choice = document.querySelector('[role=dialog] [aria-label=Garage]')
        if (!choice) return requestAnimationFrame(press)
        const { x, y, width, height } = choice.getBoundingClientRect()
        const hit = document.elementFromPoint(x + width / 2, y + height / 2)
        if (hit instanceof HTMLElement) hit.click()
      }
      press()
    })
    await world.move(GARAGE, -60)
    await expect(page.getByText('You’re at Garage')).toBeVisible()
    await page.getByRole('button', { name: 'Garage', exact: true }).click()
    await expect.poll(() => world.pulses(GARAGE)).toMatchObject([{ opcode: 1 }])
    await expect(page.getByText('You’re at Garage')).toBeHidden()
  })
})

test('people who want a widget get it, or steps to follow where the phone can’t place it', async ({
  page,
}) => {
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click()
  const invitation = page.getByText('Put the Zemi widget on your home screen')
  await page.goto('/')
  await expect(invitation).toBeVisible()
  await page.evaluate(() => simulatedPhone.set({ missing: ['NativeUnlock'] }))
  await page.reload()
  await press('Add widget')
  await page.getByText('Recommended').click()
  await expect(page.getByText('Choose “Widgets”, find “Zemi”, then Two tiles.')).toBeVisible()
  await press('Got it')
  await expect(page.getByText('Widget added?')).toBeVisible()

  await page.evaluate(() => simulatedPhone.set({ missing: [] }))
  await page.reload()
  await press('Add another widget')
  await press(/^House/)
  await expect.poll(() => page.evaluate(() => simulatedPhone.nativeUnlock.widgets)).toEqual(['house'])
  await page.evaluate(() => simulatedPhone.set({ appState: 'background' }))
  await page.evaluate(() => simulatedPhone.set({ appState: 'active' }))
  await expect(page.getByText('Widget added?')).toBeHidden()
  await expect(home(page)).toBeVisible()
})
