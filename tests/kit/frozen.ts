import type { Page } from '@playwright/test'

/** Time stands still until a test lets it pass: half a second decides about a door, a flick about a sheet. */
export async function openFrozen(page: Page, path = '/', button = 'Add a house') {
  await page.clock.install()
  await page.goto(path)
  await page.getByRole('button', { name: button }).waitFor()
  await page.clock.pauseAt(Date.now() + 3_600_000)
}

export const pass = (page: Page, ms: number) => page.clock.runFor(ms)
