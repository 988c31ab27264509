import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type CSSOptions, type Plugin, runnerImport } from 'vite'
import { defineConfig } from 'vitest/config'

const file = (name: string) => join(import.meta.dirname, name)

// The tests know the samples.
if (process.env.VITEST) delete process.env.RELEASE_SETTINGS
/** A release brings its own settings by naming their file. */
const release = readFileSync(process.env.RELEASE_SETTINGS ?? file('release.json'), 'utf8')

// What this file imports by itself would need file extensions all the way down.
const { vitePicturesPlugin } = (
  await runnerImport<typeof import('./src/core/pictures/plugin')>(file('src/core/pictures/plugin.ts'))
).module

/** The local platform; a change of its code starts the server again. */
const platform = async (): Promise<Plugin> => {
  const { module, dependencies } = await runnerImport<typeof import('./server/plugin')>(file('server/plugin.ts'))
  const { plugin } = module.localPlatform(process.env.PLATFORM_WORLD ?? '.local/world.json')
  return { ...plugin, configResolved: config => void config.configFileDependencies.push(...dependencies) }
}

/** A screen paints when its script ran. An empty picture before it would only hold it up. */
const paintOnce: Plugin = {
  name: 'paint-once',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: page => page.replace('<script type="module"', '<script type="module" blocking="render"'),
  },
}

/**
 * Reading a QR code needs a few tables of the module that draws one: it gets a copy of it, of which only they stay. Should
 * the two come in other files one day, the reader just brings all of it along.
 */
const readerAlone: Plugin = {
  name: 'reader-alone',
  enforce: 'pre',
  apply: 'build',
  async resolveId(id, importer) {
    if (!importer?.endsWith('/qr/decode.js') || id !== './index.js') return
    const module = await this.resolve(id, importer, { skipSelf: true })
    return module && `${module.id}?reader`
  },
}

/** Whoever made what goes out with the app asks to be named in every copy. Vite names only those of scripts. */
const credit: Plugin = {
  name: 'credit',
  apply: 'build',
  generateBundle(_, bundle) {
    const { dependencies } = JSON.parse(readFileSync(file('package.json'), 'utf8'))
    const scripts = Object.values(bundle).flatMap(part => (part.type === 'chunk' ? part.moduleIds : []))
    const others = [...Object.keys(dependencies), '@capacitor/android'].filter(
      name => !scripts.some(script => script.includes(`/node_modules/${name}/`)),
    )
    const notices = others.map(name => {
      const folder = file(`node_modules/${name}`)
      const notice = readdirSync(folder).find(entry => /^licen[cs]e/i.test(entry))
      return `## ${name}\n\n${notice ? readFileSync(join(folder, notice), 'utf8') : ''}`
    })
    this.emitFile({ type: 'asset', fileName: 'licenses/others.md', source: notices.join('\n') })
  },
}

/**
 * Firefox and Safari don't join an Arabic word's first letter to the next when it has a style of its own. It has no capital
 * either, so what the sheets say of first letters is for the other languages.
 */
const joinedArabic: CSSOptions = {
  postcss: {
    plugins: [
      {
        postcssPlugin: 'joined-arabic',
        Once: sheet => {
          sheet.walkRules(rule => {
            rule.selector = rule.selector.replaceAll('::first-letter', ':not(:lang(ar))::first-letter')
          })
        },
      },
    ],
  },
}

/** A newer Node has stores of its own, which would stand in for those of the browser. */
const withoutNodeStores = ['--no-experimental-webstorage'].filter(flag => process.allowedNodeEnvironmentFlags.has(flag))

export default defineConfig(({ command, mode }) => ({
  appType: 'mpa',
  plugins: [vitePicturesPlugin(), paintOnce, readerAlone, credit, command === 'serve' && mode !== 'test' && platform()],
  css: joinedArabic,
  define: {
    __RELEASE__: release,
    // No screen names its pieces ahead of itself, so the code that would load them early stays out.
    __VITE_IS_MODERN__: 'false',
  },
  build: {
    target: 'es2022',
    license: { fileName: 'licenses/scripts.md' },
    // A list of what each screen is made of would weigh more than it gains.
    modulePreload: false,
    // One sheet for all screens: the first one brings it, and none waits for its own. So a rule of one screen has to
    // name what is that screen's alone.
    cssCodeSplit: false,
    rolldownOptions: {
      checks: { pluginTimings: false },
      // The phone's bridge brings services along that no screen names.
      treeshake: { manualPureFunctions: ['registerPlugin'] },
      optimization: { inlineConst: true },
      // What every screen starts with comes in one piece, and what many share in another: small ones are packed worse.
      output: {
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'], priority: 2 },
            { name: 'often', minShareCount: 36, priority: 1 },
          ],
        },
        // All of them name the first one.
        entryFileNames: 'assets/[hash].js',
        // The table of screens names each of them; only the texts are called by name.
        chunkFileNames: ({ name }) => (/^(General|lang)$/.test(name) ? 'assets/[name]-[hash].js' : 'assets/[hash].js'),
      },
    },
  },
  // A slow machine is no fault.
  test: { include: ['{src,server}/**/*.test.ts'], testTimeout: 60_000, execArgv: withoutNodeStores },
}))
