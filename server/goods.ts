// Drawn pictures of dental goods, for whatever is sold on the platform.
import { readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { join } from 'node:path'

/** Middle, dark and light; then the ground, from top to bottom. */
const tones = {
  teal: ['#2aa5a5', '#0d6d71', '#a4dcda', '#eef8f8', '#d2ebea'],
  blue: ['#4a8fdc', '#245fa8', '#b5d3f5', '#f0f6fd', '#d7e6f8'],
  violet: ['#8b74dd', '#5b45ae', '#cfc4f5', '#f4f1fd', '#e2dcf8'],
  orange: ['#e8893f', '#b4560f', '#f7cda9', '#fdf4ec', '#f9e1cd'],
  pink: ['#d9699c', '#a33567', '#f3c0d6', '#fdf1f6', '#f8dae7'],
  olive: ['#93a63a', '#64741b', '#d3dda3', '#f7f9ec', '#e6ecca'],
} as const

/** From the front, from near, and two of them. */
const views = [
  '<use href="#shown"/>',
  '<use href="#shown" transform="rotate(-14 120 120) translate(-96 -84) scale(1.8)"/>',
  '<use href="#shown" transform="translate(8 44) scale(.66)"/><use href="#shown" transform="translate(76 62) scale(.66)"/>',
]

/** A drawing of goods.svg or equipment.svg, and its colour. */
export type GoodsDrawing = `${string}-${keyof typeof tones}`

/** The address of a picture: `goodsImageUrl('gloves-blue')`, and two more views of the same thing. */
export const goodsImageUrl = (goods: GoodsDrawing, view: 1 | 2 | 3 = 1) => `/goods/${goods}-${view}.svg`

const drawings = ['goods.svg', 'equipment.svg']
  .map(name => readFileSync(join(import.meta.dirname, name), 'utf8'))
  .join('')

const draw = (drawing: string, [middle, dark, light, top, bottom]: readonly string[], view: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-40 0 320 240" width="640" height="480"><style>
.a{fill:${middle}}.b{fill:${dark}}.c{fill:${light}}.w{fill:#fff}.s{fill:#ced7db}.t{fill:#97a5ac}
.tooth{fill:#fffdf6;stroke:#e4ddc9;stroke-width:2}.mirror{fill:#eaf4f8}.glow{fill:#7fc4ff;fill-opacity:.5}
.shell{fill:#fff;fill-opacity:.75}.shine{fill:#fff;fill-opacity:.35}.line,.fold,.arch,.arch2{fill:none;stroke-linecap:round}
.line{stroke:#97a5ac;stroke-width:5}.fold{stroke:${dark};stroke-opacity:.45;stroke-width:4}
.arch{stroke:#97a5ac;stroke-width:8}.arch2{stroke:#ced7db;stroke-width:6}</style>
<defs><linearGradient id="ground" x2="0" y2="1"><stop stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient>
<g id="shown"><ellipse cx="120" cy="212" rx="84" ry="9" fill="${dark}" fill-opacity=".14"/>${drawing}</g></defs>
<rect x="-40" width="320" height="240" fill="url(#ground)"/>${view}</svg>`

export const serveGoodsDrawings = (request: IncomingMessage, response: ServerResponse, next: () => void) => {
  const [, name, tone = '', at] = request.url?.match(/^\/goods\/(\w+)-(\w+)-([123])\.svg/) ?? []
  const drawing = name && drawings.match(new RegExp(`^ {2}<g id="${name}">.*?^ {2}</g>`, 'ms'))?.[0]
  const view = views[Number(at) - 1]
  if (!drawing || !view || !Object.hasOwn(tones, tone)) return next()
  response.setHeader('Content-Type', 'image/svg+xml')
  response.setHeader('Cache-Control', 'max-age=86400')
  response.end(draw(drawing, tones[tone as keyof typeof tones], view))
}
