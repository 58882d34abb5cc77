import { chromium } from '@playwright/test'
import { preview } from 'vite'
import { findBrowser } from './browser.mjs'

/** Opens the web build's first page once: it must draw something, get its service worker and complain of nothing. */
const server = await preview({ build: { outDir: 'build/web' }, preview: { port: 0 }, configFile: false })
const browser = await chromium.launch({ executablePath: findBrowser() })
const complaints = []
try {
  const page = await browser.newPage()
  page.on('pageerror', error => complaints.push(error.message))
  page.on('console', message => message.type() === 'error' && complaints.push(message.text()))
  await Promise.all([
    page.context().waitForEvent('serviceworker', { timeout: 15000 }),
    page.goto(server.resolvedUrls.local[0]),
  ])
  await page.locator('#root :text-matches("\\\\S")').first().waitFor({ timeout: 15000 })
} catch (error) {
  complaints.push(error.message)
} finally {
  await browser.close()
  await server.close()
}
for (const complaint of complaints) console.error(complaint)
process.exit(complaints.length > 0 ? 1 : 0)
