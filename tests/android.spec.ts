import { execFileSync } from 'node:child_process'
import {
  copyFileSync,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { expect, test } from '@playwright/test'

test('the Android project is made, holds the built app in its own clothes and may use the phone', () => {
  const folder = mkdtempSync(join(tmpdir(), 'android-'))
  copyFileSync('capacitor.config.json', join(folder, 'capacitor.config.json'))
  const described = JSON.parse(readFileSync('package.json', 'utf8'))
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ ...described, version: '1.10.2' }))
  symlinkSync(resolve('node_modules'), join(folder, 'node_modules'), 'junction')
  // Whoever changes the app makes the project again.
  const make = () => execFileSync(process.execPath, [resolve('scripts/android.mjs')], { cwd: folder, stdio: 'pipe' })
  make()
  make()

  const main = join(folder, 'android/app/src/main')
  const page = readFileSync(join(main, 'assets/public/index.html'), 'utf8')
  const script = page.match(/src="(\/assets\/[^"]+\.js)"/)?.[1] ?? 'none'
  expect(existsSync(join(main, 'assets/public', script))).toBe(true)
  const notices = ['scripts.md', 'others.md'].map(file =>
    readFileSync(join(main, 'assets/public/licenses', file), 'utf8'),
  )
  for (const name of [...Object.keys(described.dependencies), '@capacitor/android']) {
    expect(notices.join('\n')).toMatch(new RegExp(`^## ${name}( |$)`, 'm'))
  }
  const manifest = readFileSync(join(main, 'AndroidManifest.xml'), 'utf8')
  for (const name of [
    'INTERNET',
    'CAMERA',
    'ACCESS_FINE_LOCATION',
    'WRITE_CONTACTS',
    'SCHEDULE_EXACT_ALARM',
    'REQUEST_IGNORE_BATTERY_OPTIMIZATIONS',
  ]) {
    expect(manifest.match(new RegExp(`permission.${name}"`, 'g'))).toHaveLength(1)
  }
  expect(manifest).toContain('allowBackup="false"')
  expect(manifest).toMatch(/configChanges="[^"]*\|density\|layoutDirection"/)
  expect(manifest).toMatch(/<queries>.*category.HOME.*<\/queries>/)
  const build = readFileSync(join(folder, 'android/app/build.gradle'), 'utf8')
  expect(build).toMatch(/versionCode 1010002\s+versionName "1.10.2"/)
  const variables = join(folder, 'android/variables.gradle')
  const versions = readFileSync(variables, 'utf8')
  expect(versions.match(/^ +kotlin_version = '[\d.]+'$/gm)).toHaveLength(1)
  // Phones with Android 7 go on getting updates. The framework's version 9 would end that in silence.
  expect(versions).toContain('minSdkVersion = 24\n')

  // Whatever is named is there: the build would stop at the first name that isn't.
  const resources = readdirSync(join(main, 'res'), { recursive: true, encoding: 'utf8' })
  const sheets = resources
    .filter(file => file.endsWith('.xml'))
    .map(file => readFileSync(join(main, 'res', file), 'utf8'))
  const known = [
    ...resources.map(file => file.replace(/^(\w+)[^\\/]*[\\/](\w+).*/, '$1/$2')),
    ...sheets.flatMap(sheet =>
      [...sheet.matchAll(/<(color|string|style) name="([\w.]+)"/g)].map(([, kind, name]) => `${kind}/${name}`),
    ),
  ]
  const named = [manifest, ...sheets].flatMap(text => [...text.matchAll(/"?@(\w+\/[\w.]+)/g)].map(([, name]) => name))
  const { smallIcon } = JSON.parse(readFileSync('capacitor.config.json', 'utf8')).plugins.LocalNotifications
  const missing = [...named, `drawable/${smallIcon}`].filter(name => !known.includes(name as string))
  // These three come with the framework.
  expect(missing.filter(name => !/^color\/color(Primary|PrimaryDark|Accent)$/.test(name as string))).toEqual([])

  // A new version of the framework may word its files otherwise.
  writeFileSync(variables, versions.replace('ext {', 'ext{'))
  expect(make).toThrow('variables.gradle lacks kotlin_version')
  rmSync(folder, { recursive: true })
})

test('settings that nobody could use make no release, nor does a version that no phone installs', () => {
  const folder = mkdtempSync(join(tmpdir(), 'release-'))
  const RELEASE_SETTINGS = join(folder, 'settings.json')
  const sample = JSON.parse(readFileSync('release.json', 'utf8'))
  const making = (settings: object) => () => {
    writeFileSync(RELEASE_SETTINGS, JSON.stringify(settings))
    execFileSync(process.execPath, [resolve('scripts/android.mjs')], {
      cwd: folder,
      env: { ...process.env, RELEASE_SETTINGS },
      stdio: 'pipe',
    })
  }
  expect(making({ ...sample, passphrases: {} })).toThrow('lacks envelope')
  expect(making({ ...sample, Url_InstallDivor: [] })).toThrow('lists three addresses')
  expect(making({ ...sample, Site: 'https://example.com' })).toThrow('unlike "https://example.com"')
  const site = 'https://example.com/'
  for (const version of ['1.1', '1.2.0-beta', '1.1000.0']) {
    writeFileSync(join(folder, 'package.json'), JSON.stringify({ version }))
    expect(making({ ...sample, Site: site, Url_InstallDivor: [site, site, site] })).toThrow(`not "${version}"`)
  }
  rmSync(folder, { recursive: true })
})
