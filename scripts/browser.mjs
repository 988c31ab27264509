// Says in CHROMIUM where the browser for the tests is. Debian's is installed where there is none.
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

// The first one has no window to draw, and takes half the time.
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const folders = (process.env.PATH ?? '').split(delimiter)
// On macOS and Windows no path leads to it.
const windows = ['ProgramFiles', 'ProgramFiles(x86)', 'LocalAppData'].map(name => process.env[name])
const places = [
  ...folders.flatMap(folder => names.map(name => join(folder, name))),
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  ...windows.map(folder => `${folder}\\Google\\Chrome\\Application\\chrome.exe`),
]
const find = () => process.env.CHROMIUM || places.find(existsSync)

if (!find() && process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  const install = 'apt-get update && apt-get install -y chromium-headless-shell'
  spawnSync(install, { shell: true, env, stdio: 'inherit' })
}

const found = find()
if (!found) {
  console.error('The tests need Chromium or Chrome. Install one, or say where it is: CHROMIUM=/path/to/it npm test')
  process.exit(1)
}
process.env.CHROMIUM = found
