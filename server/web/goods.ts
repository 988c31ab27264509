// Draws pictures of dental goods, such as gloves, so that the sample data need no photos. The files goods.svg and
// equipment.svg contain a shape for each kind of goods, which can be drawn in several colours and views.
import { readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { join } from 'node:path'

interface Palette {
  main: string
  dark: string
  light: string
  /** The colours of the background gradient, from top to bottom. */
  background: { top: string; bottom: string }
}

const palettes = {
  teal: { main: '#2aa5a5', dark: '#0d6d71', light: '#a4dcda', background: { top: '#eef8f8', bottom: '#d2ebea' } },
  blue: { main: '#4a8fdc', dark: '#245fa8', light: '#b5d3f5', background: { top: '#f0f6fd', bottom: '#d7e6f8' } },
  violet: { main: '#8b74dd', dark: '#5b45ae', light: '#cfc4f5', background: { top: '#f4f1fd', bottom: '#e2dcf8' } },
  orange: { main: '#e8893f', dark: '#b4560f', light: '#f7cda9', background: { top: '#fdf4ec', bottom: '#f9e1cd' } },
  pink: { main: '#d9699c', dark: '#a33567', light: '#f3c0d6', background: { top: '#fdf1f6', bottom: '#f8dae7' } },
  olive: { main: '#93a63a', dark: '#64741b', light: '#d3dda3', background: { top: '#f7f9ec', bottom: '#e6ecca' } },
} satisfies Record<string, Palette>
type Color = keyof typeof palettes

/** From the front, enlarged and tilted, or drawn twice. `drawImage` defines `#object`. */
const views = {
  1: '<use href="#object"/>',
  2: '<use href="#object" transform="rotate(-14 120 120) translate(-96 -84) scale(1.8)"/>',
  3: '<use href="#object" transform="translate(8 44) scale(.66)"/><use href="#object" transform="translate(76 62) scale(.66)"/>',
}
export type GoodsView = keyof typeof views

/** The id of a shape in the SVG files and a colour, such as "gloves-blue". */
export type GoodsImage = `${string}-${Color}`

export const goodsImageUrl = (image: GoodsImage, view: GoodsView = 1): string => `/goods/${image}-${view}.svg`

/**
 * The shapes from both SVG files, by their id. A shape is a group that is indented by exactly two spaces. The groups inside it
 * are indented further, so they don't count as shapes.
 */
const shapes = new Map(
  ['goods.svg', 'equipment.svg']
    .map(fileName => readFileSync(join(import.meta.dirname, fileName), 'utf8'))
    .flatMap(svg => [...svg.matchAll(/^ {2}<g id="(\w+)">.*?^ {2}<\/g>/gms)])
    .map(([shape, id = '']) => [id, shape]),
)

const styleSheet = ({ main, dark, light }: Palette) => `<style>
.main{fill:${main}}.dark{fill:${dark}}.light{fill:${light}}.white{fill:#fff}.pale-grey{fill:#ced7db}.grey{fill:#97a5ac}
.tooth{fill:#fffdf6;stroke:#e4ddc9;stroke-width:2}.mirror{fill:#eaf4f8}.glow{fill:#7fc4ff;fill-opacity:.5}
.glass{fill:#fff;fill-opacity:.75}.shine{fill:#fff;fill-opacity:.35}.line,.fold,.outer-wire,.inner-wire{fill:none;stroke-linecap:round}
.line{stroke:#97a5ac;stroke-width:5}.fold{stroke:${dark};stroke-opacity:.45;stroke-width:4}
.outer-wire{stroke:#97a5ac;stroke-width:8}.inner-wire{stroke:#ced7db;stroke-width:6}</style>`

const backgroundGradient = ({ top, bottom }: Palette['background']) =>
  `<linearGradient id="background" x2="0" y2="1"><stop stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient>`

/** The width and the height of the area in which shapes are drawn. */
const shapeSize = 240
/** The width of the background to the left and to the right of this area. */
const margin = 40
const imageWidth = shapeSize + 2 * margin

const drawImage = (shape: string, palette: Palette, view: GoodsView) => {
  const shadow = `<ellipse cx="120" cy="212" rx="84" ry="9" fill="${palette.dark}" fill-opacity=".14"/>`
  const definitions = `<defs>${backgroundGradient(palette.background)}
<g id="object">${shadow}${shape}</g></defs>`
  const background = `<rect x="${-margin}" width="${imageWidth}" height="${shapeSize}" fill="url(#background)"/>`
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${-margin} 0 ${imageWidth} ${shapeSize}" width="640" height="480">${styleSheet(palette)}
${definitions}
${background}${views[view]}</svg>`
}

/** An address such as "/goods/gloves-blue-1.svg" names the shape, the colour and the view. */
export const serveGoodsImages = (request: IncomingMessage, response: ServerResponse, next: () => void) => {
  const address = request.url?.match(/^\/goods\/(\w+)-(\w+)-([123])\.svg/)
  if (!address) return next()
  const [, shapeId = '', color = '', view] = address
  const shape = shapes.get(shapeId)
  if (!shape || !Object.hasOwn(palettes, color)) return next()
  response.setHeader('Content-Type', 'image/svg+xml')
  response.setHeader('Cache-Control', 'max-age=86400')
  response.end(drawImage(shape, palettes[color as Color], Number(view) as GoodsView))
}
