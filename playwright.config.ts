import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { defineConfig } from '@playwright/test'

/** Found once; the workers get it from here. */
process.env.CHROMIUM ??= execFileSync(process.execPath, ['scripts/browser.mjs'], {
  encoding: 'utf8',
  stdio: ['ignore', 'pipe', 'inherit'],
}).trim()

export default defineConfig({
  testDir: 'tests',
  globalSetup: join(import.meta.dirname, 'tests/build.ts'),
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
    timezoneId: 'Africa/Casablanca',
    launchOptions: { executablePath: process.env.CHROMIUM },
  },
})
