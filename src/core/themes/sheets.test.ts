import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

/** The themes, and the sheets of the controls. */
const isShared = (file: string) => /^core\/(themes|ui)\//.test(file)

/** The names that a sheet's rules start with, each with what follows it in the selector. */
const rulesOf = (file: string) =>
  [
    ...readFileSync(`src/${file}`, 'utf8')
      .replace(/\/\*.*?\*\//gs, '')
      .matchAll(/([^{}]+)\{/g),
  ]
    .flatMap(([, selectors = '']) => selectors.split(','))
    .flatMap(selector => {
      const [, name, inside] = selector.trim().match(/^([.#][\w-]+)(.*)$/s) ?? []
      return name ? [{ name, inside }] : []
    })

test('a screen does not dress another: all styles travel in one sheet, so a name belongs to one area', () => {
  const owners = new Map<string, string>()
  const strangers: string[] = []
  // What is shared comes first: areas may say how a control looks inside their own things, not how it looks anywhere.
  const sheets = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter(file => file.endsWith('.css'))
  const files = sheets.sort((a, b) => Number(isShared(b)) - Number(isShared(a)))
  for (const file of files) {
    for (const { name, inside } of rulesOf(file)) {
      const owner = owners.get(name) ?? file
      owners.set(name, owner)
      const shared = isShared(owner) && (inside || isShared(file))
      if (owner !== file && !shared) strangers.push(`${name} of ${owner} in ${file}`)
    }
  }
  expect(owners.size).toBeGreaterThan(100)
  expect(strangers).toEqual([])
})
