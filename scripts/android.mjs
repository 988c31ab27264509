// Makes the Android project with the built app in it, in the folder that it is called from. Gradle or Android Studio does
// the rest.
import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { build } from 'vite'

const capacitor = (...words) =>
  execFileSync(process.execPath, ['node_modules/@capacitor/cli/bin/capacitor', ...words], { stdio: 'inherit' })

if (!existsSync('android')) capacitor('add', 'android')
await build({
  root: join(import.meta.dirname, '..'),
  build: { outDir: resolve('dist'), emptyOutDir: true },
  logLevel: 'warn',
})
capacitor('sync', 'android')

// What the plugins leave to the app. A phone without a camera or a position still runs it.
const permissions = [
  'CAMERA',
  'ACCESS_COARSE_LOCATION',
  'ACCESS_FINE_LOCATION',
  'SCHEDULE_EXACT_ALARM',
  'REQUEST_IGNORE_BATTERY_OPTIMIZATIONS',
]
const features = ['camera', 'location.gps']
const manifest = 'android/app/src/main/AndroidManifest.xml'
const entries = [
  ...permissions.map(name => `<uses-permission android:name="android.permission.${name}" />`),
  ...features.map(name => `<uses-feature android:name="android.hardware.${name}" android:required="false" />`),
]
const text = readFileSync(manifest, 'utf8')
const missing = entries.filter(entry => !text.includes(entry)).map(entry => `    ${entry}\n`)
writeFileSync(manifest, text.replace('</manifest>', `${missing.join('')}</manifest>`))
