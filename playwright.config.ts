import { join } from 'node:path'
import { defineConfig } from '@playwright/test'
import './scripts/browser.mjs'

// The browser and the local platform must agree about the date, wherever the tests run. This isn't the time zone of Morocco,
// because Node.js and browsers don't always have the same rules for that one.
process.env.TZ = 'Africa/Algiers'
// With the settings of a release, the tests would send requests to its real servers.
delete process.env.RELEASE_SETTINGS

export default defineConfig({
  testDir: 'tests',
  globalSetup: join(import.meta.dirname, 'tests/build.ts'),
  globalTeardown: join(import.meta.dirname, 'tests/buttonMap.ts'),
  fullyParallel: true,
  // More than the usual half of the cores, because screens wait most of the time.
  workers: '75%',
  reporter: 'list',
  // Long timeouts, so that tests don't fail just because the machine is busy.
  timeout: 120_000,
  expect: { timeout: 20_000 },
  use: {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: 'fr-FR',
    timezoneId: process.env.TZ,
    // Phones don't round the widths of letters to whole pixels, so whether a word fits must not depend on that.
    launchOptions: { executablePath: process.env.CHROMIUM, args: ['--font-render-hinting=none'] },
    // Records the retries of `npm test`. To watch one in a browser: `npx playwright show-trace --port 0 <its trace.zip>`
    trace: 'on-first-retry',
  },
})
