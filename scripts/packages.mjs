// Installs missing packages, so that every command works in a fresh clone. Runs before each of the npm scripts.
import { spawnSync } from 'node:child_process'
import { existsSync, lstatSync, readFileSync, statSync, unlinkSync } from 'node:fs'

// This file uses only syntax that old versions of Node.js can read, so that they get as far as the message below.
const minimumVersion = JSON.parse(readFileSync('package.json', 'utf8')).engines.node.replace('>=', '')
if (process.versions.node.localeCompare(minimumVersion, 'en', { numeric: true }) < 0) {
  console.error(
    `This needs Node.js ${minimumVersion} or newer, but runs on ${process.versions.node}: see https://nodejs.org`,
  )
  process.exit(1)
}

/** npm writes this file when it has installed all packages. */
const installedList = 'node_modules/.package-lock.json'

const modifiedAt = file => (existsSync(file) ? statSync(file).mtimeMs : 0)
const isUpToDate = () => modifiedAt(installedList) >= modifiedAt('package-lock.json')

const npm = (command, stdio) => spawnSync(`npm ${command}`, { shell: true, stdio }).status === 0
const isRegistryReachable = () => npm('ping --fetch-retries=0 --fetch-timeout=10000', 'ignore')

const installPackages = () => {
  console.log('Installing packages…')
  // Don't let `npm ci` delete the packages of another clone that this folder is linked to.
  if (existsSync('node_modules') && lstatSync('node_modules').isSymbolicLink()) unlinkSync('node_modules')
  // After Ctrl+C, npm goes on for some seconds. Wait for it, so that the next start doesn't run at the same time.
  process.on('SIGINT', () => {})
  // `npm install` would accept packages that an interrupted installation has left incomplete.
  const hasSucceeded = npm('ci --include=dev --no-audit --no-fund', 'inherit')
  // If the network fails, the npm of Node.js 20 reports success all the same.
  if (!hasSucceeded || !existsSync(installedList)) process.exit(1)
}

if (!isUpToDate()) {
  // `npm ci` begins by deleting all packages, so without a network, keep the old ones.
  if (existsSync(installedList) && !isRegistryReachable()) {
    console.log('Can’t reach the package registry, so the old packages are used. To update them: npm install --no-save')
  } else {
    installPackages()
  }
}
