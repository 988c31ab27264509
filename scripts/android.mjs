// Makes the Android project with the built app in it, in the folder that it is called from. Gradle or Android Studio does
// the rest.
import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import sharp from 'sharp'
import { build, runnerImport } from 'vite'

const root = join(import.meta.dirname, '..')
const main = 'android/app/src/main'
const resources = join(main, 'res')

/** Where a person could answer, it would report to its makers how it is used. */
const env = { ...process.env, CI: 'y' }
/** Its own command would ask for a newer Node.js than it needs here. */
const command = "require('@capacitor/cli').run()"
const capacitor = (...words) =>
  execFileSync(process.execPath, ['-e', command, 'capacitor', ...words], { stdio: 'inherit', env })

const fail = why => {
  console.error(why)
  process.exit(1)
}

/** Where a new version of the framework has worded something otherwise, the edit would change nothing, in silence. */
const change = (file, edit, ...expected) => {
  const edited = edit(readFileSync(file, 'utf8'))
  const missing = expected.filter(text => !edited.includes(text))
  if (missing.length)
    fail(`${file} lacks ${missing.join(', ')}: what scripts/android.mjs changes there reads otherwise now`)
  writeFileSync(file, edited)
}

/** A release brings its own settings. What is wrong with them, only the people who use the app would notice. */
const ownSettings = process.env.RELEASE_SETTINGS
if (ownSettings) {
  const read = file => {
    try {
      const settings = JSON.parse(readFileSync(file, 'utf8'))
      return { ...settings, ...settings.passphrases }
    } catch (reason) {
      return fail(`${file} can't be read: ${reason.message}`)
    }
  }
  const settings = read(ownSettings)
  const missing = Object.keys(read(join(root, 'release.json'))).filter(name => !settings[name])
  if (missing.length) fail(`${ownSettings} lacks ${missing.join(', ')}`)
  const addresses = [settings.Site].concat(settings.Url_InstallDivor)
  if (addresses.length !== 4) fail(`${ownSettings}: Url_InstallDivor lists three addresses, which may be the same`)
  const wrong = addresses.find(address => !/^https?:\/\/.+\/$/.test(address))
  if (wrong !== undefined) fail(`${ownSettings}: addresses begin with "https://" and end in "/", unlike "${wrong}"`)
}

const { version } = JSON.parse(readFileSync('package.json', 'utf8'))
if (!/^\d{1,3}\.\d{1,3}\.\d{1,3}$/.test(version))
  fail(`package.json: a version is three numbers up to 999, like 1.2.0, not "${version}"`)

if (!existsSync('android')) {
  capacitor('add', 'android')
  // The first pictures are the framework's own.
  for (const folder of readdirSync(resources)) {
    if (/^(drawable|mipmap)/.test(folder)) rmSync(join(resources, folder), { recursive: true })
  }
}
await build({ root, build: { outDir: resolve('dist'), emptyOutDir: true }, logLevel: 'warn' })
capacitor('sync', 'android')

// ---- What the phone shows of the app before it runs, and outside it ----

/** How many pixels each kind of phone has for one of ours. */
const densities = { mdpi: 1, hdpi: 1.5, xhdpi: 2, xxhdpi: 3, xxxhdpi: 4 }

const pictures = {
  'mipmap/ic_launcher': 48,
  'mipmap/ic_launcher_round': 48,
  'mipmap/ic_launcher_background': 108,
  'mipmap/ic_launcher_foreground': 108,
  'mipmap/ic_launcher_monochrome': 108,
  'drawable/notification': 24,
  'drawable/splash': 288,
}

const add = (file, content) => {
  const place = join(resources, file)
  mkdirSync(dirname(place), { recursive: true })
  writeFileSync(place, content)
}

const { readSvg } = (await runnerImport(join(root, 'src/core/pictures/plugin.ts'))).module
for (const [picture, size] of Object.entries(pictures)) {
  const [kind, name] = picture.split('/')
  const drawing = Buffer.from(readSvg(join(root, `src/core/pictures/app/${name}.svg`)))
  for (const [density, factor] of Object.entries(densities)) {
    const drawn = sharp(drawing, { density: 300 }).resize(size * factor, size * factor)
    add(`${kind}-${density}/${name}.png`, await drawn.png().toBuffer())
  }
}

const layers = ['background', 'foreground', 'monochrome'].map(
  layer => `    <${layer} android:drawable="@mipmap/ic_launcher_${layer}" />\n`,
)
for (const name of ['ic_launcher', 'ic_launcher_round']) {
  add(
    `mipmap-anydpi-v26/${name}.xml`,
    `<adaptive-icon xmlns:android="http://schemas.android.com/apk/res/android">\n${layers.join('')}</adaptive-icon>\n`,
  )
}

const grounds = { values: '#f4f8f8', 'values-night': '#0d1517' }
for (const [folder, ground] of Object.entries(grounds)) {
  add(`${folder}/ground.xml`, `<resources>\n    <color name="ground">${ground}</color>\n</resources>\n`)
}
// From Android 8 on the lower bar's three buttons are dark by day, and have to be seen.
add(
  'values-v26/styles.xml',
  `<resources>
    <style name="AppTheme.NoActionBar" parent="Theme.AppCompat.DayNight.NoActionBar">
        <item name="windowActionBar">false</item>
        <item name="windowNoTitle">true</item>
        <item name="android:windowBackground">@color/ground</item>
        <item name="android:navigationBarColor">@color/ground</item>
    </style>
</resources>
`,
)
change(
  join(resources, 'values/styles.xml'),
  styles =>
    styles
      .replace(
        '<item name="android:background">@drawable/splash</item>',
        `<item name="windowSplashScreenBackground">@color/ground</item>
        <item name="windowSplashScreenAnimatedIcon">@drawable/splash</item>`,
      )
      .replace(
        '<item name="android:background">@null</item>',
        '<item name="android:windowBackground">@color/ground</item>',
      ),
  'windowSplashScreenAnimatedIcon',
  'android:windowBackground',
)

// ---- What the app is, and may do ----

// An update installs over the version before it when its code is higher.
const code = version.split('.').reduce((sum, part) => sum * 1000 + Number(part), 0)
change(
  'android/app/build.gradle',
  text => text.replace(/versionCode .*/, `versionCode ${code}`).replace(/versionName .*/, `versionName "${version}"`),
  `versionCode ${code}`,
  `versionName "${version}"`,
)

// Left to themselves, the plugins would ask for two versions of Kotlin in one build.
change(
  'android/variables.gradle',
  text => text.replace(/ *kotlin_version.*\n/, '').replace('ext {\n', "ext {\n    kotlin_version = '2.2.20'\n"),
  'kotlin_version',
)

// What the phone keeps of a person stays on that phone.
const domains = ['root', 'file', 'database', 'sharedpref', 'external']
const nothing = domains.map(domain => `        <exclude domain="${domain}" path="." />\n`).join('')
const rules = ['cloud-backup', 'device-transfer'].map(way => `    <${way}>\n${nothing}    </${way}>\n`).join('')
add('xml/data_extraction_rules.xml', `<data-extraction-rules>\n${rules}</data-extraction-rules>\n`)

/** Sets an attribute of the first element of that name. */
const set = (element, name, value) => text =>
  text
    .replace(new RegExp(`(<${element}\\b[^>]*?)\\s+android:${name}="[^"]*"`), '$1')
    .replace(new RegExp(`<${element}\\b`), `<${element}\n        android:${name}="${value}"`)

// What the plugins leave to the app. A phone without a camera or a position still runs it: the app store takes what is
// permitted for needed, a camera that focuses included.
const permissions = [
  'CAMERA',
  'ACCESS_COARSE_LOCATION',
  'ACCESS_FINE_LOCATION',
  'READ_CONTACTS',
  'WRITE_CONTACTS',
  'SCHEDULE_EXACT_ALARM',
  'REQUEST_IGNORE_BATTERY_OPTIMIZATIONS',
]
const features = ['camera', 'camera.autofocus', 'location', 'location.gps']
// From Android 11 on, an app sees no other one unless it says so. The launcher shows the icon's count.
const launcher = [
  '<action android:name="android.intent.action.MAIN" />',
  '<category android:name="android.intent.category.HOME" />',
]
const entries = [
  ...permissions.map(name => `<uses-permission android:name="android.permission.${name}" />`),
  ...features.map(name => `<uses-feature android:name="android.hardware.${name}" android:required="false" />`),
  `<queries><intent>${launcher.join('')}</intent></queries>`,
]
const allow = text => {
  const missing = entries.filter(entry => !text.includes(entry)).map(entry => `    ${entry}\n`)
  return text.replace('</manifest>', `${missing.join('')}</manifest>`)
}

const edits = [
  set('application', 'allowBackup', false),
  set('application', 'dataExtractionRules', '@xml/data_extraction_rules'),
  // The window makes room for the keyboard.
  set('activity', 'windowSoftInputMode', 'adjustResize'),
  // The app would start over when somebody gives the phone a language that is read from the right.
  text => text.replace('|density"', '|density|layoutDirection"'),
  allow,
]
change(
  join(main, 'AndroidManifest.xml'),
  text => edits.reduce((text, edit) => edit(text), text),
  'allowBackup="false"',
  'dataExtractionRules',
  'adjustResize',
  'layoutDirection',
  ...entries,
)

// Where new contacts belong to an account, like Google's, Android 16 refuses one that is to belong to none, as the plugin's
// are. Gradle builds the plugin from here.
const contacts =
  'node_modules/@capacitor-community/contacts/android/src/main/java/getcapacitor/community/contacts/Contacts.java'
const noAccount = /\.withValue\(RawContacts\.ACCOUNT_TYPE, null\)\s*\.withValue\(RawContacts\.ACCOUNT_NAME, null\)/
const usualAccount = '.withValues(new android.content.ContentValues())'
change(contacts, text => text.replace(noAccount, usualAccount), usualAccount)

if (!ownSettings)
  console.log('Made with the samples of release.json, it reaches no servers: see “Release it” in the README.')
