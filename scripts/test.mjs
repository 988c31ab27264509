// Runs all checks, even after one has failed, and prints a summary.
import { spawnSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const reportsFolder = mkdtempSync(join(tmpdir(), 'reports-'))
const unitTestReport = join(reportsFolder, 'unit-tests.json')
const browserTestReport = join(reportsFolder, 'browser-tests.json')

const checks = [
  { name: 'types', command: 'tsc --noEmit' },
  { name: 'style (`npx biome check --write` fixes most of it)', command: 'biome check' },
  {
    name: 'unit tests',
    command: 'vitest run',
    options: `--reporter=default --reporter=json --outputFile.json="${unitTestReport}"`,
  },
  // Tests may fail on a busy machine, so they get two retries. `npx playwright test` has none, to show unstable tests.
  { name: 'browser tests', command: 'playwright test', options: '--reporter=list,json --retries=2' },
]

const runCheck = ({ command, options = '' }) => {
  console.log(`\n> ${command}`)
  const env = { ...process.env, PLAYWRIGHT_JSON_OUTPUT_NAME: browserTestReport }
  return spawnSync(`${command} ${options}`, { shell: true, stdio: 'inherit', env }).status === 0
}

/** Flaky tests failed at first, but passed when they were repeated. */
const flakyTests = ({ title, specs = [], suites = [] }) => {
  const ownTests = specs.filter(({ tests }) => tests.some(({ status }) => status === 'flaky')).map(spec => spec.title)
  return [...ownTests, ...suites.flatMap(flakyTests)].map(test => `${title}: ${test}`)
}

const readReport = file => JSON.parse(readFileSync(file, 'utf8'))

const printSummary = () => {
  const { success, numPassedTests, numFailedTests } = readReport(unitTestReport)
  const { stats, errors, suites } = readReport(browserTestReport)
  // A test file with a syntax error, or a failed build, isn't counted as a failed test.
  if (errors.length || (!success && !numFailedTests)) console.log('\nSome tests could not run.')
  const flaky = suites.flatMap(flakyTests)
  if (flaky.length) console.log(`\nPassed only when repeated:\n  ${flaky.join('\n  ')}`)
  const passed = numPassedTests + stats.expected + stats.flaky
  console.log(`\n${passed} passed, ${numFailedTests + stats.unexpected} failed`)
}

const failedChecks = checks.filter(check => !runCheck(check))
if (failedChecks.length) console.log(`\nFailed checks: ${failedChecks.map(({ name }) => name).join(', ')}`)
try {
  printSummary()
} catch {
  console.log('\nSome tests could not run.')
}
rmSync(reportsFolder, { recursive: true })
process.exitCode = failedChecks.length ? 1 : 0
