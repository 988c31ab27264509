import { readFileSync } from 'node:fs'
import { defineConfig } from 'vitest/config'
import { pictures } from './src/core/pictures/plugin'

/** A release brings its own settings by naming their file. */
const release = readFileSync(process.env.RELEASE_SETTINGS ?? 'release.json', 'utf8')

export default defineConfig({
  plugins: [pictures()],
  define: { __RELEASE__: release },
  build: { target: 'es2022', modulePreload: { polyfill: false } },
  test: { include: ['{src,server}/**/*.test.ts'] },
})
