// Installs the packages that are missing, so that every command works on a fresh clone.
import { execSync } from 'node:child_process'
import { statSync } from 'node:fs'

const changed = file => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0

if (changed('node_modules/.package-lock.json') < changed('package-lock.json')) {
  console.log('Installing packages…')
  execSync('npm install --no-audit --no-fund', { stdio: 'inherit' })
}
