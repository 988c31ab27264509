// The Android project that `npm run android` creates.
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

test('creates a complete Android project', () => {
  const folder = mkdtempSync(join(tmpdir(), 'android-'))
  copyFileSync('capacitor.config.json', join(folder, 'capacitor.config.json'))
  const packageJson = JSON.parse(readFileSync('package.json', 'utf8'))
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ ...packageJson, version: '1.10.2' }))
  symlinkSync(resolve('node_modules'), join(folder, 'node_modules'), 'junction')
  const createProject = () =>
    execFileSync(process.execPath, [resolve('scripts/android.mjs')], { cwd: folder, stdio: 'pipe' })
  createProject()
  // The second run updates the existing project, as after each change of the app.
  createProject()

  const main = join(folder, 'android/app/src/main')
  const page = readFileSync(join(main, 'assets/public/index.html'), 'utf8')
  const script = page.match(/src="(\/assets\/[^"]+\.js)"/)?.[1] ?? 'none'
  expect(existsSync(join(main, 'assets/public', script))).toBe(true)
  const notices = ['scripts.md', 'others.md'].map(file =>
    readFileSync(join(main, 'assets/public/licenses', file), 'utf8'),
  )
  for (const name of [...Object.keys(packageJson.dependencies), '@capacitor/android']) {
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
  // The app supports Android 7. Version 9 of the framework would end that without an error.
  expect(versions).toContain('minSdkVersion = 24\n')

  // Every resource that is used has to exist, otherwise the build stops.
  const resources = readdirSync(join(main, 'res'), { recursive: true, encoding: 'utf8' })
  const resourceFiles = resources
    .filter(file => file.endsWith('.xml'))
    .map(file => readFileSync(join(main, 'res', file), 'utf8'))
  const existing = [
    ...resources.map(file => file.replace(/^(\w+)[^\\/]*[\\/](\w+).*/, '$1/$2')),
    ...resourceFiles.flatMap(text =>
      [...text.matchAll(/<(color|string|style) name="([\w.]+)"/g)].map(([, kind, name]) => `${kind}/${name}`),
    ),
  ]
  const used = [manifest, ...resourceFiles].flatMap(text =>
    [...text.matchAll(/"?@(\w+\/[\w.]+)/g)].map(([, name]) => name),
  )
  const { smallIcon } = JSON.parse(readFileSync('capacitor.config.json', 'utf8')).plugins.LocalNotifications
  const missing = [...used, `drawable/${smallIcon}`].filter(name => !existing.includes(name as string))
  // The framework itself defines these three colours.
  expect(missing.filter(name => !/^color\/color(Primary|PrimaryDark|Accent)$/.test(name as string))).toEqual([])

  // If a new version of the framework changes this file so that the script can't edit it, the script has to fail.
  writeFileSync(variables, versions.replace('ext {', 'ext{'))
  expect(createProject).toThrow('variables.gradle lacks kotlin_version')
  rmSync(folder, { recursive: true })
})

test('rejects incomplete release settings and malformed version numbers', () => {
  const folder = mkdtempSync(join(tmpdir(), 'release-'))
  const RELEASE_SETTINGS = join(folder, 'settings.json')
  const validSettings = JSON.parse(readFileSync('release.json', 'utf8'))
  const createProjectWith = (settings: object) => () => {
    writeFileSync(RELEASE_SETTINGS, JSON.stringify(settings))
    execFileSync(process.execPath, [resolve('scripts/android.mjs')], {
      cwd: folder,
      env: { ...process.env, RELEASE_SETTINGS },
      stdio: 'pipe',
    })
  }
  expect(createProjectWith({ ...validSettings, passphrases: {} })).toThrow('lacks envelope')
  expect(createProjectWith({ ...validSettings, Url_InstallDivor: [] })).toThrow('lists three addresses')
  expect(createProjectWith({ ...validSettings, Site: 'https://example.com' })).toThrow('unlike "https://example.com"')
  const site = 'https://example.com/'
  for (const version of ['1.1', '1.2.0-beta', '1.1000.0']) {
    writeFileSync(join(folder, 'package.json'), JSON.stringify({ version }))
    expect(createProjectWith({ ...validSettings, Site: site, Url_InstallDivor: [site, site, site] })).toThrow(
      `not "${version}"`,
    )
  }
  rmSync(folder, { recursive: true })
})
