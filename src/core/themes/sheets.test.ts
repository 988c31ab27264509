import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

/** Returns a function that finds a colour's hex digits, also through references such as `var(--main)`. */
const readColours = (theme: string) => {
  const styleSheet = readFileSync('src/core/themes/index.css', 'utf8')
  const declarations = (selector: string) => styleSheet.split(`${selector} {`)[1]?.split('}')[0] ?? ''
  const colours = new Map<string, string>()
  const pattern = /--(\w+): (?:var\(--(\w+)\)|#(\w+));/g
  // The other theme only overrides some colours of `:root`.
  for (const [, name = '', otherName, digits = ''] of `${declarations(':root')}${declarations(theme)}`.matchAll(
    pattern,
  ))
    colours.set(name, otherName ?? digits)
  const resolve = (name: string): string => {
    const value = colours.get(name)
    return value === undefined ? name : resolve(value)
  }
  return resolve
}

/** The relative luminance plus 0.05, as the accessibility guidelines compare colours. */
const luminance = (colour: string) => {
  const digits = colour.length === 3 ? colour.replace(/./g, '$&$&') : colour
  const [red = 0, green = 0, blue = 0] = [0, 2, 4]
    .map(index => Number.parseInt(digits.slice(index, index + 2), 16) / 255)
    .map(part => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4))
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05
}

test('the focus outline has enough contrast on all backgrounds of both themes', () => {
  for (const theme of [':root', ':root[data-theme="black"]']) {
    const colour = readColours(theme)
    for (const surface of ['ground', 'card', 'sunk']) {
      const [dark = 0, light = 0] = [colour('ring'), colour(surface)].map(luminance).sort((a, b) => a - b)
      expect(light / dark, `${theme} ${surface}`).toBeGreaterThan(3)
    }
  }
})

const isShared = (file: string) => /^core[\\/](themes|ui)[\\/]/.test(file)

/** Returns the class or id with which each selector begins, and the rest of the selector. */
const readSelectors = (file: string) => {
  const rules = readFileSync(`src/${file}`, 'utf8')
    .replace(/\/\*.*?\*\//gs, '')
    .matchAll(/([^{}]+)\{/g)
  return [...rules]
    .flatMap(([, selectors = '']) => selectors.split(','))
    .flatMap(selector => {
      const [, name, rest] = selector.trim().match(/^([.#][\w-]+)(.*)$/s) ?? []
      return name ? [{ name, rest }] : []
    })
}

test('only shared style sheets change the look of another style sheet’s classes and ids', () => {
  // The app has a single style sheet for all screens, so each rule applies everywhere.
  const owners = new Map<string, string>()
  const conflicts: string[] = []
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter(file => file.endsWith('.css'))
  // Shared style sheets come first, so that they own the names of the controls.
  files.sort((a, b) => Number(isShared(b)) - Number(isShared(a)))
  for (const file of files) {
    for (const { name, rest } of readSelectors(file)) {
      const owner = owners.get(name) ?? file
      owners.set(name, owner)
      // An area may style its own elements inside a control, but not the control itself.
      const isAllowed = isShared(owner) && (rest || isShared(file))
      if (owner !== file && !isAllowed) conflicts.push(`${name} of ${owner} in ${file}`)
    }
  }
  expect(owners.size).toBeGreaterThan(100)
  expect(conflicts).toEqual([])
})
