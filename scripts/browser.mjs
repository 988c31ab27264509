// Prints where the browser for the tests is. Debian's is installed where there is none.
import { execSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

// The first one has no window to draw, and takes half the time.
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const folders = (process.env.PATH ?? '').split(delimiter)
const find = () => folders.flatMap(folder => names.map(name => join(folder, name))).find(existsSync)

if (!find() && process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  // What it says goes to the terminal: the answer of this script is the browser alone.
  execSync('apt-get update && apt-get install -y chromium-headless-shell', { env, stdio: ['ignore', 2, 2] })
}

const found = find()
if (!found) {
  console.error('The tests need Chromium or Chrome. Install one, or say where it is: CHROMIUM=/path/to/it npm test')
  process.exit(1)
}
console.log(found)
