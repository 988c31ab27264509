import { join } from 'node:path'
import { defineConfig } from '@playwright/test'
import './scripts/browser.mjs'

// The tests play the practices' servers: it is the same day there, wherever a developer is. Of Morocco itself Node and the
// browser don't always know the same time.
process.env.TZ = 'Africa/Algiers'
// A release's own settings would send what the tests do to its real servers.
delete process.env.RELEASE_SETTINGS

export default defineConfig({
  testDir: 'tests',
  globalSetup: join(import.meta.dirname, 'tests/build.ts'),
  globalTeardown: join(import.meta.dirname, 'tests/buttonMap.ts'),
  fullyParallel: true,
  // Half of the cores, as usual, would be idle too often: screens wait more than they work.
  workers: '75%',
  reporter: 'list',
  // A busy machine is no reason to fail.
  timeout: 120_000,
  expect: { timeout: 20_000 },
  use: {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: 'fr-FR',
    timezoneId: process.env.TZ,
    launchOptions: { executablePath: process.env.CHROMIUM },
    // What `npm test` has to try again is filmed; `npx playwright show-trace --port 0 <its trace.zip>` plays that in any
    // browser.
    trace: 'on-first-retry',
  },
})
