// Builds the app once for all tests, in a folder of its own, so that several people can test at the same time.
// `DIST=folder npx playwright test` takes the app that was built there.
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
