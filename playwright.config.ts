import { availableParallelism } from 'node:os'
import { defineConfig } from '@playwright/test'

const { PORT = '4310', GALLERY_PORT = '4510', CHROMIUM, CI } = process.env

const world = (port: string, build: string) => ({
  command: `node simulator/main.ts --port ${port} --app build/${build}`,
  url: `http://localhost:${port}`,
})

export default defineConfig({
  testDir: 'tests',
  outputDir: 'build/test-results',
  fullyParallel: true,
  forbidOnly: Boolean(CI),
  // More browsers than cores would starve each other, and a journey watches a real clock.
  workers: Math.min(4, availableParallelism()),
  // One unlucky moment of a machine keeps no change from landing. What passes only then is listed as flaky: look at it.
  retries: CI ? 1 : 0,
  reporter: [['list'], ['json', { outputFile: 'build/reports/journeys.json' }]],
  // A busy machine is no failure.
  timeout: 90_000,
  expect: { timeout: 15_000 },
  use: {
    // Names what was waited for, instead of ending the whole journey.
    actionTimeout: 30_000,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    // Shortens the splash before every journey.
    contextOptions: { reducedMotion: 'reduce' },
    locale: 'en-US',
    timezoneId: 'Asia/Tehran',
    trace: 'retain-on-failure',
    launchOptions: { executablePath: CHROMIUM },
  },
  projects: [
    {
      name: 'app',
      testIgnore: ['**/tests/kit/**', '**/tests/android/**'],
      use: { baseURL: `http://localhost:${PORT}` },
    },
    // The design kit's pieces, used on the pages of tests/gallery.
    { name: 'kit', testDir: 'tests/kit', use: { baseURL: `http://localhost:${GALLERY_PORT}` } },
  ],
  webServer: [world(PORT, 'simulator'), world(GALLERY_PORT, 'gallery')],
})
