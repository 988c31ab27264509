import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type CSSOptions, type Plugin, runnerImport } from 'vite'
import { defineConfig } from 'vitest/config'

const projectFile = (name: string) => join(import.meta.dirname, name)

// The tests expect the sample settings.
if (process.env.VITEST) delete process.env.RELEASE_SETTINGS
const releaseSettings = readFileSync(process.env.RELEASE_SETTINGS ?? projectFile('release.json'), 'utf8')

// `runnerImport` instead of `import`, which would require file extensions in all imports of these modules.
const { picturePlugins } = (
  await runnerImport<typeof import('./src/core/pictures/plugin')>(projectFile('src/core/pictures/plugin.ts'))
).module

/** Vite restarts when the platform's code changes. */
const createLocalPlatform = async (): Promise<Plugin> => {
  const { module, dependencies } = await runnerImport<typeof import('./server/plugin')>(projectFile('server/plugin.ts'))
  const { plugin } = module.createLocalPlatform(process.env.PLATFORM_WORLD ?? '.local/world.json')
  return { ...plugin, configResolved: config => void config.configFileDependencies.push(...dependencies) }
}

/** The first paint waits for the script to render the screen, because painting an empty page first would take time. */
const delayFirstPaint: Plugin = {
  name: 'delay-first-paint',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: html => html.replace('<script type="module"', '<script type="module" blocking="render"'),
  },
}

/**
 * Separates the QR code reader from the generator. The reader needs only a few tables of the generator's module, so it gets a
 * copy of that module, from which the build removes the rest. If a new version of the library has other files, the reader
 * just gets larger.
 */
const separateQrReader: Plugin = {
  name: 'separate-qr-reader',
  enforce: 'pre',
  apply: 'build',
  async resolveId(id, importer) {
    if (!importer?.endsWith('/qr/decode.js') || id !== './index.js') return
    const generator = await this.resolve(id, importer, { skipSelf: true })
    return generator && `${generator.id}?reader`
  },
}

const textNamesFrom = async (file: string) =>
  (await runnerImport<Record<string, number>>(projectFile(`src/core/langjs/${file}`))).module
const shellTextNames = await textNamesFrom('txt.ts')
const generalTextNames = await textNamesFrom('txtG.ts')

/** The text files contain all texts of the platform, but screens only display those with a name in `txt.ts` or `txtG.ts`. */
const omitUnusedTexts: Plugin = {
  name: 'omit-unused-texts',
  enforce: 'pre',
  apply: 'build',
  transform: {
    filter: { id: /\/langjs\/\w+\/(lang|General)\.ts$/ },
    handler(code, file) {
      const names = file.endsWith('/lang.ts') ? shellTextNames : generalTextNames
      const usedNumbers = Object.values(names)
      const numberedLines = /^ +(\d+): .*\n/gm
      return code.replace(numberedLines, (line, number) => (usedNumbers.includes(Number(number)) ? line : ''))
    },
  },
}

/**
 * Each copy of the app has to contain the licenses of all packages, but Vite writes only those of bundled scripts (see
 * `build.license`). This adds the others, such as that of the font.
 */
const addOtherLicenses: Plugin = {
  name: 'other-licenses',
  apply: 'build',
  generateBundle(_, bundle) {
    const { dependencies } = JSON.parse(readFileSync(projectFile('package.json'), 'utf8'))
    const bundledScripts = Object.values(bundle).flatMap(file => (file.type === 'chunk' ? file.moduleIds : []))
    const isBundled = (name: string) => bundledScripts.some(script => script.includes(`/node_modules/${name}/`))
    const otherPackages = [...Object.keys(dependencies), '@capacitor/android'].filter(name => !isBundled(name))
    const licenses = otherPackages.map(name => {
      const folder = projectFile(`node_modules/${name}`)
      const licenseFile = readdirSync(folder).find(file => /^licen[cs]e/i.test(file))
      return `## ${name}\n\n${licenseFile ? readFileSync(join(folder, licenseFile), 'utf8') : ''}`
    })
    this.emitFile({ type: 'asset', fileName: 'licenses/others.md', source: licenses.join('\n') })
  },
}

/**
 * Excludes Arabic from all `::first-letter` rules. They only capitalize, and Arabic has no capitals, but in Firefox and
 * Safari they separate the first letter from the second one.
 */
const skipArabicFirstLetters: CSSOptions = {
  postcss: {
    plugins: [
      {
        postcssPlugin: 'skip-arabic-first-letters',
        Once: styleSheet => {
          styleSheet.walkRules(rule => {
            rule.selector = rule.selector.replaceAll('::first-letter', ':not(:lang(ar))::first-letter')
          })
        },
      },
    ],
  },
}

/** Disables the `localStorage` of newer Node.js versions, which would replace the one of the simulated browser. */
const nodeFlags = ['--no-experimental-webstorage'].filter(flag => process.allowedNodeEnvironmentFlags.has(flag))

/**
 * The folder of a build's scripts. It has a new name for each build, because browsers keep the scripts of earlier builds.
 * So the scripts themselves can have short names, which many of them contain: names with hashes hardly compress.
 */
const scriptFolder = `assets/${Date.now().toString(36)}`

/** Modules for screens with published items, such as ads. */
const itemModules = /\/src\/(items|core\/wire\/items)\b/
/** Modules that many forms need, but no other screens. */
const formModules = /\/src\/core\/(formats\/(filters|phoneNumbers)|request\/mergeChanges)\b/

export default defineConfig(({ command, mode }) => ({
  appType: 'mpa',
  plugins: [
    picturePlugins,
    delayFirstPaint,
    separateQrReader,
    omitUnusedTexts,
    addOtherLicenses,
    command === 'serve' && mode !== 'test' && createLocalPlatform(),
  ],
  css: skipArabicFirstLetters,
  define: {
    __RELEASE__: releaseSettings,
    // Removes Vite's code for preloading modules, which `modulePreload: false` makes unnecessary.
    __VITE_IS_MODERN__: 'false',
  },
  build: {
    target: 'es2022',
    license: { fileName: 'licenses/scripts.md' },
    // The list of modules to preload would take longer to load than it saves.
    modulePreload: false,
    // One style sheet for all screens, so that only the first screen has to load it. A rule for a single screen therefore
    // needs a class that only this screen uses.
    cssCodeSplit: false,
    rolldownOptions: {
      checks: { pluginTimings: false },
      // Removes Capacitor's built-in plugins that the app doesn't use.
      treeshake: { manualPureFunctions: ['registerPlugin'] },
      optimization: { inlineConst: true },
      // Chunks for shared modules: those that every screen needs, those that many need, and those for published items and for
      // forms. Smaller chunks compress less well, and larger ones contain more that a screen doesn't need.
      output: {
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'], priority: 2 },
            { name: 'often', minShareCount: 45, priority: 1 },
            { name: 'items', test: itemModules, minShareCount: 6 },
            { name: 'forms', test: formModules, minShareCount: 3 },
          ],
        },
        entryFileNames: `${scriptFolder}/s.js`,
        // The build numbers scripts with the same name. Only those with texts keep a readable one.
        chunkFileNames: ({ name }) =>
          /^(General|lang)$/.test(name) ? 'assets/[name]-[hash].js' : `${scriptFolder}/s.js`,
      },
    },
  },
  test: {
    include: ['{src,server}/**/*.test.ts'],
    // Long, so that tests don't fail just because the machine is slow.
    testTimeout: 60_000,
    execArgv: nodeFlags,
  },
}))
