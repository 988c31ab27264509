// Runs all checks. A failure doesn't keep the others from running, so that one run tells everything.
import { spawnSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const reports = mkdtempSync(join(tmpdir(), 'reports-'))
const functions = join(reports, 'functions.json')
const screens = join(reports, 'screens.json')

const run = (command, env = {}) => {
  console.log(`\n> ${command.split(' --reporter')[0]}`)
  const { status } = spawnSync(command, { shell: true, stdio: 'inherit', env: { ...process.env, ...env } })
  return status === 0
}

const results = [
  run('tsc --noEmit'),
  run('biome check'),
  run(`vitest run --reporter=default --reporter=json --outputFile.json="${functions}"`),
  run('playwright test --reporter=list,json', { PLAYWRIGHT_JSON_OUTPUT_NAME: screens }),
]

const read = file => JSON.parse(readFileSync(file, 'utf8'))
try {
  const { numPassedTests, numFailedTests } = read(functions)
  const { expected, unexpected, flaky } = read(screens).stats
  console.log(`\n${numPassedTests + expected + flaky} passed, ${numFailedTests + unexpected} failed`)
} catch {
  console.log('\nNot all tests could run.')
}
rmSync(reports, { recursive: true })
process.exitCode = results.every(Boolean) ? 0 : 1
