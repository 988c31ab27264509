// A Vite plugin that converts the SVG drawings in drawings/ to pictures. The file name contains the picture's format:
// `drawings/img/plus/lab.png.svg` becomes `img/plus/lab.png`. `drawings/img/icon.svg` stays an SVG.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { extname, join, relative, sep } from 'node:path'
import sharp from 'sharp'
import type { Connect, HtmlTagDescriptor, Plugin } from 'vite'
import { icons } from '../ui/icons'

const folder = import.meta.dirname
const drawingsFolder = join(folder, 'drawings')

const contentTypes: Record<string, string> = {
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
}

const filesIn = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).map(file => file.split(sep).join('/'))

/** Returns the drawing for a picture: `img/plus/lab.png.svg` for `img/plus/lab.png`. */
const drawingFile = (address: string) => join(drawingsFolder, address.endsWith('.svg') ? address : `${address}.svg`)
/** Returns the address of the picture for a drawing: `img/plus/lab.png` for `img/plus/lab.png.svg`. */
const pictureAddress = (drawing: string) => drawing.replace(/(\.(png|webp|gif))\.svg$/, '$1')

/** Returns the SVG text of a drawing, with the colours and shapes that all drawings share. */
export const readSvg = (file: string): string => {
  const shared = readFileSync(join(folder, 'shared.svg'), 'utf8').replace(/^<svg[^>]*>|<\/svg>\s*$/g, '')
  return readFileSync(file, 'utf8')
    .replace(/<svg[^>]*>/, opening => opening + shared)
    .replace(/\n\s*/g, '\n')
}

/**
 * The resolution of the pictures: three times the size of the SVG, because phones have up to three pixels for each CSS
 * pixel.
 */
const density = 3 * 72

const frameCount = 24
/**
 * How long each frame of an animation is displayed. The spinning shapes turn once in two seconds in a GIF, and in one
 * second in a WebP picture.
 */
const frameMs = { gif: 80, webp: 40 }

/** Returns the frames of an animated picture, or a single frame if nothing in the drawing moves. */
const animationFrames = (svg: string) => {
  // Shapes that turn are marked with `rotate(0 x y)` in the drawing.
  if (!svg.includes('rotate(0 ')) return [svg]
  // Each frame replaces the 0 with another angle.
  return Array.from({ length: frameCount }, (_, index) =>
    svg.replaceAll('rotate(0 ', `rotate(${(index * 360) / frameCount} `),
  )
}

/** Renders an SVG as a PNG, which the functions below convert to the final format. */
const renderSvg = (svg: string) => sharp(Buffer.from(svg), { density }).png().toBuffer()

const createPng = async (svg: string) =>
  sharp(await renderSvg(svg))
    .png({ palette: true, quality: 95 })
    .toBuffer()

/** Renders the frames of an animation, and joins them into one image. */
const renderAnimation = async (svg: string) => {
  const frames = await Promise.all(animationFrames(svg).map(renderSvg))
  return frames.length > 1 ? sharp(frames, { join: { animated: true } }) : sharp(frames[0])
}

/** Returns how long each frame is displayed. `loop: 0` repeats the animation forever. */
const animationTiming = (svg: string, delayMs: number) => ({ delay: animationFrames(svg).map(() => delayMs), loop: 0 })

const createGif = async (svg: string) => {
  const image = await renderAnimation(svg)
  return image.gif({ ...animationTiming(svg, frameMs.gif), colours: 32, dither: 0 }).toBuffer()
}

const createWebp = async (svg: string) => {
  const image = await renderAnimation(svg)
  return image.webp({ ...animationTiming(svg, frameMs.webp), lossless: true }).toBuffer()
}

/** Creates the picture for this address from its drawing. The file extension determines the format, such as PNG. */
const createPicture = (address: string) => {
  const svg = readSvg(drawingFile(address))
  const format = extname(address)
  if (format === '.svg') return Buffer.from(svg)
  if (format === '.png') return createPng(svg)
  return format === '.gif' ? createGif(svg) : createWebp(svg)
}

/** Returns an icon from the Lucide icon set as an SVG symbol. */
const lucideSymbol = (name: string, lucideName: string) => {
  const svg = readFileSync(join('node_modules/lucide-static/icons', `${lucideName}.svg`), 'utf8')
  const [, shapes] = svg.match(/<svg[^>]*>(.*)<\/svg>/s) ?? []
  return `<symbol id="icon-${name}" viewBox="0 0 24 24">${shapes}</symbol>`
}

/** Returns an icon from `icons.svg`, which contains our own icons as SVG symbols. */
const ownSymbol = (name: string) => {
  const ownIcons = readFileSync(join(folder, 'icons.svg'), 'utf8')
  return ownIcons.match(new RegExp(`<symbol id="icon-${name}".*?</symbol>`, 's'))?.[0]
}

/** Removes unnecessary white space, because the icons are part of `index.html`, which every screen loads. */
const removeWhitespace = (svg: string) => svg.replace(/\s*\n\s*/g, '').replaceAll(' />', '/>')

/**
 * Returns a string with all icons as SVG symbols. `icon('bell')` displays the symbol `icon-bell`. Most icons come from
 * the Lucide icon set, the others from `icons.svg`.
 */
const iconSheet = () => {
  const symbols = Object.entries(icons).map(([name, lucideName]) =>
    lucideName ? lucideSymbol(name, lucideName) : ownSymbol(name),
  )
  return removeWhitespace(symbols.join(''))
}

/**
 * Whether a file is in the folder with the drawings. An address with ".." could lead to other files on the developer's
 * machine.
 */
const isInDrawingsFolder = (file: string) => !relative(drawingsFolder, file).startsWith('..')

/**
 * Creates a picture such as `img/plus/lab.png` from its drawing when the browser requests it. Vite handles all other
 * requests.
 */
const sendRequestedPicture: Connect.NextHandleFunction = async (request, response, next) => {
  const [address = ''] = request.url?.slice(1).split('?') ?? []
  const type = contentTypes[extname(address)]
  const file = drawingFile(address)
  const isPicture = type !== undefined && isInDrawingsFolder(file) && existsSync(file)
  if (!isPicture) return next()
  response.setHeader('Content-Type', type)
  response.end(await createPicture(address))
}

/** Returns the addresses of all pictures that are created from drawings. */
const pictureAddresses = () =>
  filesIn(drawingsFolder)
    .filter(file => file.endsWith('.svg'))
    .map(pictureAddress)

/**
 * Vite's settings for pictures in style sheets, such as "/img/webp/ajax.webp". These files are only created from
 * drawings during the build, so `external` keeps Vite from looking for them.
 */
const pictureAddressSettings = { build: { rolldownOptions: { external: [/^\/(img|photo)\//] } } }

/** Returns a script element that contains all icons as text. The function `icon` finds a single icon in this text. */
const iconsElement = (): HtmlTagDescriptor => ({
  tag: 'script',
  // Browsers neither run nor parse scripts of this type, so the icons don't delay every screen.
  attrs: { id: 'icons', type: 'image/svg+xml' },
  children: iconSheet(),
  injectTo: 'body',
})

/** Creates all pictures of the app as files. */
const createAllPictures = () =>
  Promise.all(
    pictureAddresses().map(async fileName => ({
      type: 'asset' as const,
      fileName,
      source: await createPicture(fileName),
    })),
  )

/** Returns a Vite plugin that adds all icons to `index.html`, and creates the app's pictures from SVG drawings. */
export const svgToPicturePlugin = (): Plugin => ({
  name: 'pictures',
  config: () => pictureAddressSettings,
  transformIndexHtml: () => [iconsElement()],
  // During development, creates each picture when the browser requests it.
  configureServer(server) {
    server.middlewares.use(sendRequestedPicture)
  },
  // When the app is built, creates all pictures as files.
  async generateBundle() {
    for (const picture of await createAllPictures()) this.emitFile(picture)
  },
})
