// Drawn faces for the people on the platform: nobody real is pictured.
import type { IncomingMessage, ServerResponse } from 'node:http'

/** In a white coat, in the clothes of a trade, or as one comes to the dentist. */
type Dress = 'coat' | 'work' | 'plain'

/** The address of somebody's face; the same number is always the same person. */
export const portraitUrl = (sex: string, number: number, dress: Dress = 'coat') =>
  `/people/${sex === 'F' ? 'f' : 'm'}-${dress}-${number}.svg`

const skins = ['#f0c8a4', '#dba676', '#c08552', '#9c6238']
const hairs = ['#2a211b', '#45301f', '#6d4a2d', '#85878a']
const clothes = ['#2aa5a5', '#4a8fdc', '#8b74dd', '#e8893f', '#d9699c', '#93a63a']
const grounds = ['#b4dedb', '#bed5f3', '#d0c6f4', '#f6d0ae', '#f2c3d7', '#d8e1ab']

const shoulders = 'M10 80c0-17 12-25 30-25s30 8 30 25Z'
const short =
  'M26 37c-2.500-15 4.500-23 14-23s16.500 8 14 23c-.5-6-2.500-10-6-12.500-5 2.500-11 2.500-15.500 1-3.500 2-6 6-6.500 11.500Z'
const beard =
  'M26.700 37c.8 11 6 16.500 13.300 16.500S52.500 48 53.300 37c-2.500 5-5.300 6.500-8 6.300-3-1.600-7.600-1.600-10.600 0-2.700.2-5.500-1.300-8-6.300Z'
const long = 'M21 66c-2.500-11-.5-24 .5-33C23 20 31 13.500 40 13.500S57 20 58.500 33c1 9 3 22 .5 33Z'
const fringe = 'M26 35c-.5-10.500 5.500-16 14-16s14.500 5.500 14 16c-6-1.500-11-4.500-14-8.500-3 4-8 7-14 8.500Z'
const scarf = 'M22 37c0-16 8-24 18-24s18 8 18 24c0 7 1.500 13 4.500 19-9 11-36 11-45 0 3-6 4.500-12 4.500-19Z'
const helmet = 'M24 30a16 16 0 0 1 32 0h3a2.500 2.500 0 0 1 0 5H21a2.500 2.500 0 0 1 0-5Z'

const draw = (woman: boolean, dress: string, number: number) => {
  const of = (list: string[], step: number) => list[Math.floor(number / step) % list.length]
  const [skin, hair, cloth, ground] = [of(skins, 3), of(hairs, 2), of(clothes, 1), of(grounds, 1)]
  const covered = woman && number % 3 === 1
  const shape = (fill: string | undefined, path: string) => `<path fill="${fill}" d="${path}"/>`
  const coat = `${shape('#fff', shoulders)}${shape(cloth, 'M31 56.500 40 70l9-13.500Z')}`
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 80 80" width="160" height="160"><rect width="80" height="80" fill="${ground}"/>`,
    woman && !covered ? shape(hair, long) : '',
    dress === 'coat' ? coat : shape(cloth, shoulders),
    covered ? shape(of(clothes, 4), scarf) : shape(skin, 'M33 46h14v10a7 7 0 0 1-14 0Z'),
    `<ellipse cx="40" cy="37" rx="${covered ? 12 : 13.5}" ry="${covered ? 14 : 15.5}" fill="${skin}"/>`,
    woman ? '' : number % 3 ? '' : shape(hair, beard),
    dress === 'work' ? shape('#f6b04d', helmet) : covered ? '' : shape(hair, woman ? fringe : short),
    '<circle cx="35" cy="38" r="1.600" fill="#33261d"/><circle cx="45" cy="38" r="1.600" fill="#33261d"/>',
    '<path d="M36 45.500c2.500 2 5.500 2 8 0" fill="none" stroke="#33261d" stroke-width="1.600" stroke-linecap="round"/></svg>',
  ].join('')
}

export const servePortraits = (request: IncomingMessage, response: ServerResponse, next: () => void) => {
  const [, sex, dress, number] = request.url?.match(/^\/people\/([fm])-(coat|work|plain)-(\d{1,4})\.svg$/) ?? []
  if (!sex || !dress) return next()
  response.setHeader('Content-Type', 'image/svg+xml')
  response.setHeader('Cache-Control', 'max-age=86400')
  response.end(draw(sex === 'f', dress, Number(number)))
}
