import { defineConfig } from '@playwright/test'

const port = process.env.PORT ?? '4310'

export default defineConfig({
  testDir: 'tests',
  outputDir: 'build/test-results',
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  workers: 4,
  reporter: [['list'], ['json', { outputFile: 'build/reports/journeys.json' }]],
  use: {
    baseURL: `http://localhost:${port}`,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: 'en-US',
    timezoneId: 'Asia/Tehran',
    trace: 'retain-on-failure',
    launchOptions: { executablePath: process.env.CHROMIUM },
  },
  webServer: {
    command: `node simulator/main.ts --port ${port} --app build/simulator`,
    url: `http://localhost:${port}`,
  },
})
