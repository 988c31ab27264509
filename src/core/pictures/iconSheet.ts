// A Vite plugin that adds all icons to `index.html` as SVG symbols. `icon('bell')` displays the symbol `icon-bell`.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'
import { icons } from '../ui/icons'

const lucideSymbol = (name: string, lucideName: string) => {
  const svg = readFileSync(join('node_modules/lucide-static/icons', `${lucideName}.svg`), 'utf8')
  const [, shapes] = svg.match(/<svg[^>]*>(.*)<\/svg>/s) ?? []
  return `<symbol id="icon-${name}" viewBox="0 0 24 24">${shapes}</symbol>`
}

/** `icons.svg` contains our own icons, which the Lucide icon set lacks. */
const ownSymbol = (name: string) => {
  const ownIcons = readFileSync(join(import.meta.dirname, 'icons.svg'), 'utf8')
  return ownIcons.match(new RegExp(`<symbol id="icon-${name}".*?</symbol>`, 's'))?.[0]
}

const iconSheet = (): string =>
  Object.entries(icons)
    .map(([name, lucideName]) => (lucideName ? lucideSymbol(name, lucideName) : ownSymbol(name)))
    .join('')
    // Every screen loads the icons with `index.html`, so leave out unnecessary white space.
    .replace(/\s*\n\s*/g, '')
    .replaceAll(' />', '/>')

export const iconSheetPlugin: Plugin = {
  name: 'icon-sheet',
  transformIndexHtml: () => [
    {
      // The function `icon` finds a single icon in this element's text.
      tag: 'script',
      // Browsers neither run nor parse scripts of this type, so the icons don't delay every screen.
      attrs: { id: 'icons', type: 'image/svg+xml' },
      children: iconSheet(),
      injectTo: 'body',
    },
  ],
}
