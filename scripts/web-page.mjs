import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { chromium, devices } from '@playwright/test'
import { handsIn } from '../simulator/hands.ts'
import { findBrowser } from './browser.mjs'

/**
 * Uses the web build in a simulated home: it gets its service worker, somebody signs in and opens a door, and each page
 * that needs a phone says so. Nothing may complain.
 */

const SARA = '09121110001'
const NEED_A_PHONE = [
  'add-device',
  'add-keypad?id=4',
  'add-sensor',
  'bluetooth-unlock',
  'calibrate?id=4',
  'home-location',
  'firmware-update?id=4',
  'near-unlock?id=4',
  'pair-parking?id=5&endpoint=52',
  'transmitter?id=5',
  'wifi-setup?id=4',
]

const server = spawn(process.execPath, ['simulator/main.ts', '--app', 'build/web'], {
  stdio: ['ignore', 'pipe', 'inherit'],
})
const [told] = await once(server.stdout, 'data')
const { origin } = new URL(/http\S+/.exec(told)[0])
const home = handsIn(`${origin}/w/web`)

const browser = await chromium.launch({ executablePath: findBrowser() })
const complaints = []
try {
  const context = await browser.newContext(devices['Pixel 7'])
  const page = await context.newPage()
  const tab = await context.newPage()
  context.setDefaultTimeout(15_000)
  context.on('weberror', error => complaints.push(error.error().message))
  context.on('console', message => message.type() === 'error' && complaints.push(message.text()))
  await context.route(`${origin}/api/**`, route =>
    route.continue({ url: route.request().url().replace('/api/', '/w/web/api/') }),
  )
  // A build with `SERVER_ORIGIN` would have a real server send its code to whoever has Sara's number.
  await context.route(
    url => url.origin !== origin,
    route => route.abort(),
  )
  await context.addInitScript(() => {
    localStorage.setItem('zemi-lang', '{"state":{"lang":"en"},"version":0}')
    // No request may wait for a cookie: the page would be drawn before a door opens.
    cookieStore.get = () => new Promise(() => {})
  })
  await Promise.all([context.waitForEvent('serviceworker'), page.goto(origin)])

  await page.getByRole('textbox').fill(SARA)
  await page.getByRole('button', { name: 'Continue' }).click()
  const code = page.getByLabel('Verification code')
  await code.waitFor()
  await code.fill(await home.codeFor(SARA.replace('0', '98')))
  await page.getByRole('button', { name: 'Hold to unlock Entrance' }).click({ delay: 600 })
  await page.getByText('Entrance unlocked remotely').waitFor()
  // A screen reader clicks what others hold.
  await page.getByRole('button', { name: 'Open · Parking' }).dispatchEvent('click')
  await page.getByText('Parking unlocked remotely').waitFor()

  // Browsers now and then drop a database and keep the rest.
  await page.evaluate(() => void indexedDB.deleteDatabase('secure-keys'))

  // Phones open links in new tabs, and nobody may need a code again at the door.
  for (const path of NEED_A_PHONE) {
    await tab.goto(`${origin}/${path}`)
    await tab.getByRole('heading', { name: 'Available in the Zemi app' }).waitFor()
  }

  await tab.goto(`${origin}/notif-settings`)
  await tab.getByText('With this page closed, notifications reach only phones with the Zemi app.').waitFor()

  await page.goto(`${origin}/`)
  await page.getByRole('button', { name: 'Hold to unlock Flat' }).click({ delay: 600 })
  await page.getByText('Flat unlocked remotely').waitFor()
  await page.getByRole('tab', { name: 'Settings' }).click()
  await page.getByRole('button', { name: 'Sign out' }).click()
  await page.getByRole('button', { name: 'Sign out' }).last().click()
  await tab.getByRole('heading', { name: 'Log in' }).waitFor()
} catch (error) {
  complaints.push(error.message)
} finally {
  await browser.close()
  server.kill()
}
for (const complaint of complaints) console.error(complaint)
process.exit(complaints.length > 0 ? 1 : 0)
