// Runs all checks. A failure doesn't keep the others from running, so that one run tells everything.
import { spawnSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const reports = mkdtempSync(join(tmpdir(), 'reports-'))
const functions = join(reports, 'functions.json')
const screens = join(reports, 'screens.json')

/** True when the check found a fault. */
const finds = (check, options = '') => {
  console.log(`\n> ${check}`)
  const env = { ...process.env, PLAYWRIGHT_JSON_OUTPUT_NAME: screens }
  return spawnSync(`${check} ${options}`, { shell: true, stdio: 'inherit', env }).status !== 0
}

const faults = [
  finds('tsc --noEmit') && 'types',
  finds('biome check') && 'style (`npx biome check --write` mends most of it)',
  finds('vitest run', `--reporter=default --reporter=json --outputFile.json="${functions}"`) && 'functions',
  // A busy machine may need another try. Whoever plays a few screens by hand gets none, and sees what is unsteady.
  finds('playwright test', '--reporter=list,json --retries=2') && 'screens',
].filter(Boolean)
if (faults.length) console.log(`\nNot in order: ${faults.join(', ')}`)

/** The tests that passed only when they were tried again. */
const unsteady = ({ title, specs = [], suites = [] }) =>
  [
    ...specs.filter(({ tests }) => tests.some(({ status }) => status === 'flaky')).map(spec => spec.title),
    ...suites.flatMap(unsteady),
  ].map(name => `${title}: ${name}`)

const read = file => JSON.parse(readFileSync(file, 'utf8'))
try {
  const { success, numPassedTests, numFailedTests } = read(functions)
  const { stats, errors, suites } = read(screens)
  // A file that can't be read, or a build that fails, is no failed test: its tests are missing.
  if (errors.length || (!success && !numFailedTests)) console.log('\nNot all tests could run.')
  const again = suites.flatMap(unsteady)
  if (again.length) console.log(`\nPassed only when tried again:\n  ${again.join('\n  ')}`)
  const passed = numPassedTests + stats.expected + stats.flaky
  console.log(`\n${passed} passed, ${numFailedTests + stats.unexpected} failed`)
} catch {
  console.log('\nNot all tests could run.')
}
rmSync(reports, { recursive: true })
process.exitCode = faults.length ? 1 : 0
