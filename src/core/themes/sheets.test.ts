import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

/** The themes, and the sheets of the controls. */
const isShared = (file: string) => /^core[\\/](themes|ui)[\\/]/.test(file)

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

/** The colours of a theme, as the sheet names them. */
const coloursOf = (theme: string) => {
  const sheet = readFileSync('src/core/themes/index.css', 'utf8')
  const part = (selector: string) => sheet.split(`${selector} {`)[1]?.split('}')[0] ?? ''
  const lines = `${part(':root')}${part(theme)}`.matchAll(/--(\w+): (?:var\(--(\w+)\)|#(\w+));/g)
  const colours = new Map([...lines].map(([, name = '', other, colour]) => [name, other ?? colour ?? '']))
  const colour = (name: string): string => (colours.has(name) ? colour(colours.get(name) as string) : name)
  return colour
}

const brightness = (colour: string) => {
  const digits = colour.length === 3 ? colour.replace(/./g, '$&$&') : colour
  const [red = 0, green = 0, blue = 0] = [0, 2, 4]
    .map(at => Number.parseInt(digits.slice(at, at + 2), 16) / 255)
    .map(part => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4))
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05
}

test('what has the focus stands out in both themes', () => {
  for (const theme of [':root', ':root[data-theme="black"]']) {
    const colour = coloursOf(theme)
    for (const ground of ['ground', 'card', 'sunk']) {
      const [dark = 0, light = 0] = [colour('ring'), colour(ground)].map(brightness).sort((a, b) => a - b)
      expect(light / dark, `${theme} ${ground}`).toBeGreaterThan(3)
    }
  }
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
