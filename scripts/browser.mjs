// Finds the browser for the tests and sets CHROMIUM to its path. If there is none, installs Chromium (only as root on Debian).
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

// The headless shell has no user interface, so tests run twice as fast.
const commands = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const commandFolders = (process.env.PATH ?? '').split(delimiter)
const windowsFolders = ['ProgramFiles', 'ProgramFiles(x86)', 'LocalAppData'].map(name => process.env[name])
const possiblePaths = [
  ...commandFolders.flatMap(folder => commands.map(command => join(folder, command))),
  // On macOS and Windows, browsers aren't in PATH.
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  ...windowsFolders.map(folder => `${folder}\\Google\\Chrome\\Application\\chrome.exe`),
]
const findBrowser = () => process.env.CHROMIUM || possiblePaths.find(existsSync)

const canInstall = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')
if (!findBrowser() && canInstall) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  const command = 'apt-get update && apt-get install -y chromium-headless-shell'
  spawnSync(command, { shell: true, env, stdio: 'inherit' })
}

const browser = findBrowser()
if (!browser) {
  console.error('The tests need Chromium or Chrome. Install one, or set its path: CHROMIUM=/path/to/it npm test')
  process.exit(1)
}
process.env.CHROMIUM = browser
