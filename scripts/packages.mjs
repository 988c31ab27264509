// Installs the packages that are missing, so that every command works on a fresh clone.
import { spawnSync } from 'node:child_process'
import { existsSync, lstatSync, readFileSync, statSync, unlinkSync } from 'node:fs'

// An old Node.js has to come as far as this, so the whole file keeps to what it can read.
const needed = JSON.parse(readFileSync('package.json', 'utf8')).engines.node.replace('>=', '')
if (process.versions.node.localeCompare(needed, 'en', { numeric: true }) < 0) {
  console.error(`This needs Node.js ${needed} or newer, and ran with ${process.versions.node}: see https://nodejs.org`)
  process.exit(1)
}

/** npm writes it when all packages stand. */
const list = 'node_modules/.package-lock.json'
const changed = file => (existsSync(file) ? statSync(file).mtimeMs : 0)
const npm = (words, stdio) => spawnSync(`npm ${words}`, { shell: true, stdio }).status === 0

if (changed(list) < changed('package-lock.json')) {
  // `install` would take what an interrupted one left for whole packages. `ci` removes all of them first: without a network
  // everybody keeps theirs.
  if (existsSync(list) && !npm('ping --fetch-retries=0 --fetch-timeout=10000', 'ignore')) {
    console.log('New packages are out of reach: going on with the old ones. To try all the same: npm install --no-save')
  } else {
    console.log('Installing packages…')
    // Behind a link are another clone's packages, which `ci` would remove.
    if (existsSync('node_modules') && lstatSync('node_modules').isSymbolicLink()) unlinkSync('node_modules')
    // After Ctrl+C npm goes on for some seconds. The next start mustn't meet it.
    process.on('SIGINT', () => {})
    // Where the network breaks off, the npm of Node.js 20 ends as if all had gone well.
    if (!npm('ci --include=dev --no-audit --no-fund', 'inherit') || !existsSync(list)) process.exit(1)
  }
}
