// Vite plugins for the app's pictures and icons. The first one converts the SVG drawings in drawings/ to pictures. Their file
// names contain the format: `drawings/img/plus/lab.png.svg` becomes `img/plus/lab.png`. `drawings/img/icon.svg` stays an SVG.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { extname, join, relative, sep } from 'node:path'
import sharp from 'sharp'
import type { Connect, Plugin } from 'vite'
import { icons } from '../ui/icons'

const folder = import.meta.dirname
const drawingsFolder = join(folder, 'drawings')

const contentTypes: Record<string, string> = {
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
}

const drawingFile = (address: string) => join(drawingsFolder, address.endsWith('.svg') ? address : `${address}.svg`)

/** Adds the colours and shapes that all drawings share, and removes the indentation, which phones needn't load. */
export const readSvg = (file: string): string => {
  const shared = readFileSync(join(folder, 'shared.svg'), 'utf8').replace(/^<svg[^>]*>|<\/svg>\s*$/g, '')
  return readFileSync(file, 'utf8')
    .replace(/<svg[^>]*>/, opening => opening + shared)
    .replace(/\n\s*/g, '\n')
}

/** Three times the size of the SVG, because phones have up to three pixels for each CSS pixel. */
const density = 3 * 72

const frameCount = 24

/** Returns a single frame if nothing in the drawing moves. */
const animationFrames = (svg: string) => {
  // Shapes that turn are marked with `rotate(0 x y)` in the drawing.
  if (!svg.includes('rotate(0 ')) return [svg]
  // Each frame replaces the 0 with another angle.
  return Array.from({ length: frameCount }, (_, index) =>
    svg.replaceAll('rotate(0 ', `rotate(${(index * 360) / frameCount} `),
  )
}

const renderSvg = (svg: string) => sharp(Buffer.from(svg), { density }).png().toBuffer()

const createPicture = async (address: string) => {
  const svg = readSvg(drawingFile(address))
  const format = extname(address)
  if (format === '.svg') return Buffer.from(svg)
  if (format === '.png')
    return sharp(await renderSvg(svg))
      .png({ palette: true, quality: 95 })
      .toBuffer()

  const frames = await Promise.all(animationFrames(svg).map(renderSvg))
  const image = frames.length > 1 ? sharp(frames, { join: { animated: true } }) : sharp(frames[0])
  // `loop: 0` repeats the animation forever.
  const timing = (frameMs: number) => ({ delay: frames.map(() => frameMs), loop: 0 })
  // The spinning shapes turn once in two seconds in a GIF, and in one second in a WebP picture.
  return format === '.gif'
    ? image.gif({ ...timing(80), colours: 32, dither: 0 }).toBuffer()
    : image.webp({ ...timing(40), lossless: true }).toBuffer()
}

/** An address with ".." could lead to other files on the developer's machine. */
const isInDrawingsFolder = (file: string) => !relative(drawingsFolder, file).startsWith('..')

/** During development, creates each picture when the browser requests it. Vite handles all other requests. */
const sendRequestedPicture: Connect.NextHandleFunction = (request, response, next) => {
  const [address = ''] = request.url?.slice(1).split('?') ?? []
  const type = contentTypes[extname(address)]
  const file = drawingFile(address)
  const isPicture = type !== undefined && isInDrawingsFolder(file) && existsSync(file)
  if (!isPicture) return next()
  // Vite shows the error if a drawing is invalid, for example while a developer is editing it.
  createPicture(address).then(picture => response.setHeader('Content-Type', type).end(picture), next)
}

const createAllPictures = () => {
  const files = readdirSync(drawingsFolder, { recursive: true, encoding: 'utf8' })
  const drawings = files.filter(file => file.endsWith('.svg')).map(file => file.split(sep).join('/'))
  return Promise.all(
    drawings.map(async drawing => {
      const fileName = drawing.replace(/(\.(png|webp|gif))\.svg$/, '$1')
      return { type: 'asset' as const, fileName, source: await createPicture(fileName) }
    }),
  )
}

const svgToPicturePlugin: Plugin = {
  name: 'pictures',
  // Style sheets contain pictures such as "/img/webp/ajax.webp". These files are only created from drawings during the
  // build, so `external` keeps Vite from looking for them.
  config: () => ({ build: { rolldownOptions: { external: [/^\/(img|photo)\//] } } }),
  configureServer(server) {
    server.middlewares.use(sendRequestedPicture)
  },
  async generateBundle() {
    for (const picture of await createAllPictures()) this.emitFile(picture)
  },
}

// ---- Icons ----

const lucideSymbol = (name: string, lucideName: string) => {
  const svg = readFileSync(join('node_modules/lucide-static/icons', `${lucideName}.svg`), 'utf8')
  const [, shapes] = svg.match(/<svg[^>]*>(.*)<\/svg>/s) ?? []
  return `<symbol id="icon-${name}" viewBox="0 0 24 24">${shapes}</symbol>`
}

/** `icons.svg` contains our own icons, which the Lucide icon set lacks. */
const ownSymbol = (name: string) => {
  const ownIcons = readFileSync(join(folder, 'icons.svg'), 'utf8')
  return ownIcons.match(new RegExp(`<symbol id="icon-${name}".*?</symbol>`, 's'))?.[0]
}

const iconSheet = () =>
  Object.entries(icons)
    .map(([name, lucideName]) => (lucideName ? lucideSymbol(name, lucideName) : ownSymbol(name)))
    .join('')
    // Every screen loads the icons with `index.html`, so leave out unnecessary white space.
    .replace(/\s*\n\s*/g, '')
    .replaceAll(' />', '/>')

/** Adds all icons to `index.html` as SVG symbols. `icon('bell')` displays the symbol `icon-bell`. */
const iconSheetPlugin: Plugin = {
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

export const picturePlugins = [svgToPicturePlugin, iconSheetPlugin]
