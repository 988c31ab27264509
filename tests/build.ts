// Builds the app before the tests start. Each test run has its own temporary folder, so that several can run at the same
// time. To test an existing build: `DIST=folder npx playwright test`.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'

export default async () => {
  if (process.env.DIST) return
  const outDir = mkdtempSync(join(tmpdir(), 'mirvale-'))
  process.env.DIST = outDir
  await build({ build: { outDir, emptyOutDir: true }, logLevel: 'warn' })
  return () => rmSync(outDir, { recursive: true })
}
