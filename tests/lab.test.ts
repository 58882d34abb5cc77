import type { Page } from '@playwright/test'
import { expect, expectSaid, test } from './test'

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click()
const open = (page: Page, path: string) =>
  page.evaluate(link => simulatedPhone.openLink(link), `zemi://${path}`)

test.describe('for a tester', () => {
  test.use({ signedInAs: '989121110002', lang: 'en' })

  test('a new board is found, moves its outputs, tries a sensor and is released', async ({ page, world }) => {
    const board = (await world.bring('a new hub'))!
    await page.goto('/bench')
    await press(page, new RegExp(`^Start test: .*${board}`, 'i'))
    await expect(page.getByText('Relay press length')).toBeVisible()
    const relay = page.getByRole('button', { name: 'Door relay' })
    await relay.click()
    await expect(page.getByText(/^Door relay — Result 1/)).toBeVisible()
    await press(page, 'Button A')
    await expect(page.getByText(/^Button A — Result 1/)).toBeVisible()
    await press(page, 'Rejection check')
    await expect(page.getByText(/^Rejection check — Result 6/)).toBeVisible()

    const release = page.getByRole('button', { name: 'Finish and release' })
    await press(page, 'Pair a test Zemi Sense')
    await expect(page.getByText(/^Pair a test Zemi Sense — Result/)).toBeVisible()
    await expect(release).toBeDisabled()
    // For its first sensor the board restarts half a second later, which would cut off what comes right now.
    await page.waitForTimeout(1000)
    await world.switchOnSensor(board)
    await expect(page.getByText('Now: closed')).toBeVisible()
    await world.moveDoor(board, true)
    await expect(page.getByText('Zemi Sense works: it reported open and closed.')).toBeVisible()
    await press(page, 'Release Zemi Sense')
    await expect(page.getByText('Releasing. Move the magnet once so Zemi Sense hears it.')).toBeVisible()
    await world.moveDoor(board, false)
    await release.click()
    await expectSaid(page, 'Released — the board is factory-fresh again.')
    expect((await world.pulses(board)).map(({ opcode }) => opcode)).toEqual([0, 1])
  })

  test('a board whose release takes long doesn’t end the test of the next one', async ({ page, world }) => {
    const [first, next] = [await world.bring('a new hub'), await world.bring('a new hub')]
    const start = (board: unknown) => press(page, new RegExp(`^Start test: .*${board}`, 'i'))
    const outputs = page.getByText('Relay press length')
    const isNextTested = Promise.withResolvers<void>()
    await page.route('**/bench-allowlist/', async route => {
      if (route.request().postDataJSON().wipe) await isNextTested.promise
      await route.continue()
    })
    await page.goto('/bench')
    await start(first)
    await expect(outputs).toBeVisible()
    await press(page, 'Finish and release')
    await press(page, 'Back')
    await start(next)
    await expect(outputs).toBeVisible()
    isNextTested.resolve()
    await expectSaid(page, 'Released')
    await expect(outputs).toBeVisible()
  })
})

test.describe('for everybody else', () => {
  test.use({ signedInAs: '989121110001', lang: 'en' })

  test('links to the bench and to previews lead back to the open app', async ({ page }) => {
    const tabs = page.getByRole('tab', { name: 'Home', includeHidden: true })
    const entrance = page.getByRole('button', { name: 'Hold to unlock Entrance' })
    await page.goto('/')
    await expect(entrance).toBeVisible()
    await open(page, 'keys')
    await expect(page.getByRole('heading', { name: 'Linked devices' })).toBeVisible()
    for (const path of [
      'bench',
      'transmitter-preview',
      'device-setup-preview',
      'door-auto-close-preview',
      'door-buttons-preview',
      'parking-pairing-preview',
      'login',
    ]) {
      await open(page, path)
      await expect(page).toHaveURL('/')
      await expect(entrance).toBeVisible()
      await expect(tabs).toHaveCount(1)
    }
  })
})
