import { expect, test } from '../test'

test.use({ lang: 'fa' })

test('in Persian tabs and slider run from right to left', async ({ page }) => {
  await page.goto('/')
  const left = async (name: string) => (await page.getByRole('tab', { name }).boundingBox())?.x ?? Number.NaN
  expect(await left('خانه')).toBeGreaterThan(await left('تنظیمات'))

  await page.goto('/measures')
  const track = await page.getByRole('slider').boundingBox()
  if (!track) throw new Error('No slider on the page')
  const y = track.y + track.height / 2
  await page.mouse.move(track.x + track.width * (2 / 3), y)
  await page.mouse.down()
  await page.mouse.move(track.x, y, { steps: 8 })
  await page.mouse.up()
  await expect(page.getByText('-85 dBm')).toBeVisible()
})
