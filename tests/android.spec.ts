import { execFileSync } from 'node:child_process'
import { copyFileSync, existsSync, mkdtempSync, readFileSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { expect, test } from '@playwright/test'

test('the Android project is made, holds the built app and may use the phone', () => {
  const folder = mkdtempSync(join(tmpdir(), 'android-'))
  for (const file of ['package.json', 'capacitor.config.json']) copyFileSync(file, join(folder, file))
  symlinkSync(resolve('node_modules'), join(folder, 'node_modules'))
  execFileSync(process.execPath, [resolve('scripts/android.mjs')], { cwd: folder })

  const main = join(folder, 'android/app/src/main')
  const page = readFileSync(join(main, 'assets/public/index.html'), 'utf8')
  const script = page.match(/src="(\/assets\/[^"]+\.js)"/)?.[1] ?? 'none'
  expect(existsSync(join(main, 'assets/public', script))).toBe(true)
  const manifest = readFileSync(join(main, 'AndroidManifest.xml'), 'utf8')
  for (const name of [
    'INTERNET',
    'CAMERA',
    'ACCESS_FINE_LOCATION',
    'SCHEDULE_EXACT_ALARM',
    'REQUEST_IGNORE_BATTERY_OPTIMIZATIONS',
  ]) {
    expect(manifest.match(new RegExp(`permission.${name}"`, 'g'))).toHaveLength(1)
  }
  rmSync(folder, { recursive: true })
})
