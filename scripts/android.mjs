// Creates the Android project in `android/`, in the folder from which the script is called, and puts the built app into
// it. Gradle or Android Studio does the rest.
import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import sharp from 'sharp'
import { build, runnerImport } from 'vite'

const root = join(import.meta.dirname, '..')
const mainFolder = 'android/app/src/main'
const resourcesFolder = join(mainFolder, 'res')

const backgroundColours = { values: '#f4f8f8', 'values-night': '#0d1517' }

const exitWithError = message => {
  console.error(message)
  process.exit(1)
}

// ---- Checking the release ----

/** The passphrases become fields like the others, so that `checkReleaseSettings` finds missing ones. */
const readReleaseSettings = file => {
  try {
    const settings = JSON.parse(readFileSync(file, 'utf8'))
    return { ...settings, ...settings.passphrases }
  } catch (error) {
    return exitWithError(`${file} can't be read: ${error.message}`)
  }
}

/** Mistakes in these settings would only be noticed by the users. */
const checkReleaseSettings = file => {
  const settings = readReleaseSettings(file)
  const sampleSettings = readReleaseSettings(join(root, 'release.json'))
  const missing = Object.keys(sampleSettings).filter(name => !settings[name])
  if (missing.length) exitWithError(`${file} lacks ${missing.join(', ')}`)
  // A release has three install servers. `concat` also accepts a single address that isn't in a list.
  const installServers = [].concat(settings.Url_InstallDivor)
  if (installServers.length !== 3)
    exitWithError(`${file}: Url_InstallDivor lists three addresses, which may be the same`)
  const invalidAddress = [settings.Site, ...installServers].find(address => !/^https?:\/\/.+\/$/.test(address))
  if (invalidAddress !== undefined)
    exitWithError(`${file}: addresses begin with "https://" and end in "/", unlike "${invalidAddress}"`)
}

/** Each part of the version has up to three digits, because the version code depends on it. */
const readVersion = () => {
  const { version } = JSON.parse(readFileSync('package.json', 'utf8'))
  if (!/^\d{1,3}\.\d{1,3}\.\d{1,3}$/.test(version))
    exitWithError(`package.json: a version is three numbers up to 999, like 1.2.0, not "${version}"`)
  return version
}

// ---- Writing files ----

/** If the result lacks an `expected` text, a new version of Capacitor has changed the file, and the edit had no effect. */
const editFile = (file, edit, ...expected) => {
  const edited = edit(readFileSync(file, 'utf8'))
  const missing = expected.filter(text => !edited.includes(text))
  if (missing.length) exitWithError(`${file} lacks ${missing.join(', ')}: adapt scripts/android.mjs to the new file`)
  writeFileSync(file, edited)
}

const writeResource = (name, content) => {
  const file = join(resourcesFolder, name)
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, content)
}

// ---- The project ----

/** Runs a command of Capacitor, such as `sync android`, which copies the built app into the Android project. */
const runCapacitor = (...args) => {
  // The `capacitor` command itself would require a newer version of Node.js.
  const script = "require('@capacitor/cli').run()"
  // Without CI, Capacitor would ask whether it may send usage data to its makers.
  const env = { ...process.env, CI: 'y' }
  execFileSync(process.execPath, ['-e', script, 'capacitor', ...args], { stdio: 'inherit', env })
}

/** Deletes Capacitor's own images, because `writeImages` adds those of the app. */
const createProject = () => {
  runCapacitor('add', 'android')
  for (const folder of readdirSync(resourcesFolder)) {
    if (/^(drawable|mipmap)/.test(folder)) rmSync(join(resourcesFolder, folder), { recursive: true })
  }
}

// ---- Icons, splash screen and colours ----

/** Size of each image in density-independent pixels. */
const imageSizes = {
  'mipmap/ic_launcher': 48,
  'mipmap/ic_launcher_round': 48,
  'mipmap/ic_launcher_background': 108,
  'mipmap/ic_launcher_foreground': 108,
  'mipmap/ic_launcher_monochrome': 108,
  'drawable/notification': 24,
  'drawable/splash': 288,
}

/** Android's names for screen densities, with the number of real pixels for each density-independent one. */
const densities = { mdpi: 1, hdpi: 1.5, xhdpi: 2, xxhdpi: 3, xxxhdpi: 4 }

const writeImages = async () => {
  const { readSvg } = (await runnerImport(join(root, 'src/core/pictures/plugin.ts'))).module
  for (const [image, size] of Object.entries(imageSizes)) {
    const [kind, name] = image.split('/')
    const svg = Buffer.from(readSvg(join(root, `src/core/pictures/app/${name}.svg`)))
    for (const [density, factor] of Object.entries(densities)) {
      const png = sharp(svg, { density: 300 })
        .resize(size * factor, size * factor)
        .png()
      writeResource(`${kind}-${density}/${name}.png`, await png.toBuffer())
    }
  }
}

/** Since Android 8, launchers combine the layers of an icon and cut them to their own shape. */
const writeAdaptiveIcons = () => {
  const layers = ['background', 'foreground', 'monochrome'].map(
    layer => `    <${layer} android:drawable="@mipmap/ic_launcher_${layer}" />\n`,
  )
  for (const name of ['ic_launcher', 'ic_launcher_round']) {
    writeResource(
      `mipmap-anydpi-v26/${name}.xml`,
      `<adaptive-icon xmlns:android="http://schemas.android.com/apk/res/android">\n${layers.join('')}</adaptive-icon>\n`,
    )
  }
}

/** Gives the splash screen, the window and the navigation bar the app's background colour, in both themes. */
const writeStyles = () => {
  for (const [folder, colour] of Object.entries(backgroundColours))
    writeResource(`${folder}/ground.xml`, `<resources>\n    <color name="ground">${colour}</color>\n</resources>\n`)
  // Since Android 8, the buttons of the navigation bar are dark in the light theme, so the bar has to be light.
  writeResource(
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
  const setSplashScreen = styles =>
    styles.replace(
      '<item name="android:background">@drawable/splash</item>',
      `<item name="windowSplashScreenBackground">@color/ground</item>
        <item name="windowSplashScreenAnimatedIcon">@drawable/splash</item>`,
    )
  const setBackground = styles =>
    styles.replace(
      '<item name="android:background">@null</item>',
      '<item name="android:windowBackground">@color/ground</item>',
    )
  editFile(
    join(resourcesFolder, 'values/styles.xml'),
    styles => setBackground(setSplashScreen(styles)),
    'windowSplashScreenAnimatedIcon',
    'android:windowBackground',
  )
}

// ---- Gradle ----

const configureGradle = version => {
  // Android installs an update only if its version code is higher. Version 1.2.3 has the code 1002003.
  const versionCode = version.split('.').reduce((sum, part) => sum * 1000 + Number(part), 0)
  editFile(
    'android/app/build.gradle',
    text =>
      text
        .replace(/versionCode .*/, `versionCode ${versionCode}`)
        .replace(/versionName .*/, `versionName "${version}"`),
    `versionCode ${versionCode}`,
    `versionName "${version}"`,
  )
  // Without a common version, the plugins would require two versions of Kotlin in one build.
  editFile(
    'android/variables.gradle',
    text => text.replace(/ *kotlin_version.*\n/, '').replace('ext {\n', "ext {\n    kotlin_version = '2.2.20'\n"),
    'kotlin_version',
  )
}

/**
 * On phones where new contacts belong to an account by default, Android 16 refuses contacts with an explicit "no account",
 * as the plugin saves them. Removes that from the plugin's source, which Gradle builds from `node_modules`.
 */
const fixContactsPlugin = () => {
  const source =
    'node_modules/@capacitor-community/contacts/android/src/main/java/getcapacitor/community/contacts/Contacts.java'
  const noAccount = /\.withValue\(RawContacts\.ACCOUNT_TYPE, null\)\s*\.withValue\(RawContacts\.ACCOUNT_NAME, null\)/
  const defaultAccount = '.withValues(new android.content.ContentValues())'
  editFile(source, text => text.replace(noAccount, defaultAccount), defaultAccount)
}

// ---- The manifest ----

/** Excludes all data of the app from backups and from transfers to other phones. */
const writeBackupRules = () => {
  const domains = ['root', 'file', 'database', 'sharedpref', 'external']
  const exclusions = domains.map(domain => `        <exclude domain="${domain}" path="." />\n`).join('')
  const rules = ['cloud-backup', 'device-transfer'].map(kind => `    <${kind}>\n${exclusions}    </${kind}>\n`)
  writeResource('xml/data_extraction_rules.xml', `<data-extraction-rules>\n${rules.join('')}</data-extraction-rules>\n`)
}

/** The permissions that the app declares itself, because its plugins don't declare most of them. */
const permissions = [
  'CAMERA',
  'ACCESS_COARSE_LOCATION',
  'ACCESS_FINE_LOCATION',
  'READ_CONTACTS',
  'WRITE_CONTACTS',
  'SCHEDULE_EXACT_ALARM',
  'REQUEST_IGNORE_BATTERY_OPTIMIZATIONS',
]

/**
 * Hardware that the app can use, but doesn't require. Otherwise the app store would derive requirements from the permissions,
 * and hide the app from phones without a camera, autofocus or GPS.
 */
const optionalFeatures = ['camera', 'camera.autofocus', 'location', 'location.gps']

/** Since Android 11, an app has to declare which other apps it looks for: the launcher shows the number on its icon. */
const launcherQuery =
  '<queries><intent><action android:name="android.intent.action.MAIN" />' +
  '<category android:name="android.intent.category.HOME" /></intent></queries>'

const manifestEntries = [
  ...permissions.map(name => `<uses-permission android:name="android.permission.${name}" />`),
  ...optionalFeatures.map(name => `<uses-feature android:name="android.hardware.${name}" android:required="false" />`),
  launcherQuery,
]

const addMissingEntries = manifest => {
  const missing = manifestEntries.filter(entry => !manifest.includes(entry)).map(entry => `    ${entry}\n`)
  return manifest.replace('</manifest>', `${missing.join('')}</manifest>`)
}

/** Edits the first element with this name. Removes the attribute first, because it may have another value. */
const setAttribute = (manifest, element, name, value) =>
  manifest
    .replace(new RegExp(`(<${element}\\b[^>]*?)\\s+android:${name}="[^"]*"`), '$1')
    .replace(new RegExp(`<${element}\\b`), `<${element}\n        android:${name}="${value}"`)

const editManifest = original => {
  let manifest = setAttribute(original, 'application', 'allowBackup', false)
  manifest = setAttribute(manifest, 'application', 'dataExtractionRules', '@xml/data_extraction_rules')
  // Shrink the window when the keyboard opens.
  manifest = setAttribute(manifest, 'activity', 'windowSoftInputMode', 'adjustResize')
  // Without this, the app would restart when the phone's language changes to one that is written from right to left.
  manifest = manifest.replace('|density"', '|density|layoutDirection"')
  return addMissingEntries(manifest)
}

// ---- All steps ----

const releaseSettingsFile = process.env.RELEASE_SETTINGS
if (releaseSettingsFile) checkReleaseSettings(releaseSettingsFile)
const version = readVersion()

if (!existsSync('android')) createProject()
await build({ root, build: { outDir: resolve('dist'), emptyOutDir: true }, logLevel: 'warn' })
runCapacitor('sync', 'android')

await writeImages()
writeAdaptiveIcons()
writeStyles()
configureGradle(version)
fixContactsPlugin()
writeBackupRules()
editFile(
  join(mainFolder, 'AndroidManifest.xml'),
  editManifest,
  'allowBackup="false"',
  'dataExtractionRules',
  'adjustResize',
  'layoutDirection',
  ...manifestEntries,
)

if (!releaseSettingsFile)
  console.log('This app can’t reach any servers, because it was built with the sample settings: see docs/releasing.md')
