// Serves and builds the pictures: each address has its drawing in drawings/, and the address tells the format.
// `img/plus/lab.png` is drawn in `drawings/img/plus/lab.png.svg`, `img/icon.svg` in `drawings/img/icon.svg`.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { extname, join, relative, sep } from 'node:path'
import sharp from 'sharp'
import type { Plugin } from 'vite'
import { icons } from '../ui/icons'

const here = import.meta.dirname
const drawings = join(here, 'drawings')

const types: Record<string, string> = {
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
}

const filesIn = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).map(file => file.split(sep).join('/'))

const drawingOf = (address: string) => join(drawings, address.endsWith('.svg') ? address : `${address}.svg`)
const addressOf = (drawing: string) => drawing.replace(/(\.(png|webp|gif))\.svg$/, '$1')

/** A drawing with the colours and shapes that all of them share. */
export const readSvg = (file: string) => {
  const shared = readFileSync(join(here, 'shared.svg'), 'utf8').replace(/^<svg[^>]*>|<\/svg>\s*$/g, '')
  return readFileSync(file, 'utf8')
    .replace(/<svg[^>]*>/, opening => opening + shared)
    .replace(/\n\s*/g, '\n')
}

// Phones have up to three pixels for one of ours.
const density = 3 * 72

/** A group that stands at `rotate(0 …)` goes once around in a format that can move. */
const frames = (svg: string, format: string) =>
  svg.includes('rotate(0 ') && format !== '.png'
    ? Array.from({ length: 24 }, (_, at) => svg.replaceAll('rotate(0 ', `rotate(${at * 15} `))
    : [svg]

const draw = async (address: string) => {
  const svg = readSvg(drawingOf(address))
  const format = extname(address)
  if (format === '.svg') return Buffer.from(svg)
  const pages = await Promise.all(
    frames(svg, format).map(page => sharp(Buffer.from(page), { density }).png().toBuffer()),
  )
  const image = pages.length > 1 ? sharp(pages, { join: { animated: true } }) : sharp(pages[0])
  if (format === '.png') return image.png({ palette: true, quality: 95 }).toBuffer()
  if (format === '.gif') return image.gif({ delay: pages.map(() => 80), loop: 0, colours: 32, dither: 0 }).toBuffer()
  return image.webp({ lossless: true, delay: pages.map(() => 40), loop: 0 }).toBuffer()
}

/** All icons as symbols; `icon('bell')` shows the one called `icon-bell`. */
const iconSheet = () => {
  const ownIcons = readFileSync(join(here, 'icons.svg'), 'utf8')
  const symbols = Object.entries(icons).map(([name, drawing]) => {
    if (!drawing) return ownIcons.match(new RegExp(`<symbol id="icon-${name}".*?</symbol>`, 's'))?.[0]
    const svg = readFileSync(join('node_modules/lucide-static/icons', `${drawing}.svg`), 'utf8')
    const shapes = svg.slice(svg.indexOf('>', svg.indexOf('<svg')) + 1, svg.lastIndexOf('</svg>'))
    return `<symbol id="icon-${name}" viewBox="0 0 24 24">${shapes}</symbol>`
  })
  return symbols
    .join('')
    .replace(/\s*\n\s*/g, '')
    .replaceAll(' />', '/>')
}

export const vitePicturesPlugin = (): Plugin => ({
  name: 'pictures',

  // A style sheet that names a picture keeps the address as it stands.
  config: () => ({ build: { rolldownOptions: { external: [/^\/(img|photo)\//] } } }),

  transformIndexHtml: () => [
    { tag: 'script', attrs: { id: 'icons', type: 'image/svg+xml' }, children: iconSheet(), injectTo: 'body' },
  ],

  configureServer(server) {
    server.middlewares.use(async (request, response, next) => {
      const [address = ''] = request.url?.slice(1).split('?') ?? []
      const type = types[extname(address)]
      const file = drawingOf(address)
      if (!type || relative(drawings, file).startsWith('..') || !existsSync(file)) return next()
      response.setHeader('Content-Type', type)
      response.end(await draw(address))
    })
  },

  async generateBundle() {
    const built = filesIn(drawings)
      .filter(file => file.endsWith('.svg'))
      .map(addressOf)
    await Promise.all(
      built.map(async fileName => this.emitFile({ type: 'asset', fileName, source: await draw(fileName) })),
    )
  },
})
