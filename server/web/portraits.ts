// Draws the faces of the people in the sample data, so that no real person is shown.
import type { IncomingMessage, ServerResponse } from 'node:http'

/** The clothes of a person: a white coat, a helmet and work clothes, or everyday clothes. */
type Outfit = 'coat' | 'work' | 'plain'

/** The same number always gives the same face. */
export const portraitUrl = (sex: string, number: number, outfit: Outfit = 'coat'): string =>
  `/people/${sex === 'F' ? 'f' : 'm'}-${outfit}-${number}.svg`

const skinColors = ['#f0c8a4', '#dba676', '#c08552', '#9c6238']
const hairColors = ['#2a211b', '#45301f', '#6d4a2d', '#85878a']
const clothesColors = ['#2aa5a5', '#4a8fdc', '#8b74dd', '#e8893f', '#d9699c', '#93a63a']
const backgroundColors = ['#b4dedb', '#bed5f3', '#d0c6f4', '#f6d0ae', '#f2c3d7', '#d8e1ab']

// The outlines of a portrait, as SVG paths in a square of 80 by 80.
const shoulders = 'M10 80c0-17 12-25 30-25s30 8 30 25Z'
const collar = 'M31 56.500 40 70l9-13.500Z'
const neck = 'M33 46h14v10a7 7 0 0 1-14 0Z'
const shortHair =
  'M26 37c-2.500-15 4.500-23 14-23s16.500 8 14 23c-.5-6-2.500-10-6-12.500-5 2.500-11 2.500-15.500 1-3.500 2-6 6-6.500 11.500Z'
const beard =
  'M26.700 37c.8 11 6 16.500 13.300 16.500S52.500 48 53.300 37c-2.500 5-5.300 6.500-8 6.300-3-1.600-7.600-1.600-10.600 0-2.700.2-5.500-1.300-8-6.300Z'
const longHair = 'M21 66c-2.500-11-.5-24 .5-33C23 20 31 13.500 40 13.500S57 20 58.500 33c1 9 3 22 .5 33Z'
const fringe = 'M26 35c-.5-10.500 5.500-16 14-16s14.500 5.500 14 16c-6-1.500-11-4.500-14-8.500-3 4-8 7-14 8.500Z'
const scarf = 'M22 37c0-16 8-24 18-24s18 8 18 24c0 7 1.500 13 4.500 19-9 11-36 11-45 0 3-6 4.500-12 4.500-19Z'
const helmet = 'M24 30a16 16 0 0 1 32 0h3a2.500 2.500 0 0 1 0 5H21a2.500 2.500 0 0 1 0-5Z'

const shape = (color: string | undefined, outline: string) => `<path fill="${color}" d="${outline}"/>`

const eyes = '<circle cx="35" cy="38" r="1.600" fill="#33261d"/><circle cx="45" cy="38" r="1.600" fill="#33261d"/>'
const mouth =
  '<path d="M36 45.500c2.500 2 5.500 2 8 0" fill="none" stroke="#33261d" stroke-width="1.600" stroke-linecap="round"/>'

/** Draws the helmet or the hair above the face. A scarf lies behind the face, so `drawPortrait` draws it earlier. */
const drawHeadwearOrHair = (isWoman: boolean, outfit: string, hasScarf: boolean, hairColor?: string) => {
  if (outfit === 'work') return shape('#f6b04d', helmet)
  if (hasScarf) return ''
  return shape(hairColor, isWoman ? fringe : shortHair)
}

/** Rounds the position down, and returns its colour. With `number / 3`, three portraits in a row get the same colour. */
const selectColor = (colors: string[], position: number) => colors[Math.floor(position) % colors.length]

/** The number selects the colours, and gives a third of the women a scarf and a third of the men a beard. */
const drawPortrait = (isWoman: boolean, outfit: string, number: number) => {
  // Skin and hair change less often than the clothes, so that the colours are combined in many ways.
  const skinColor = selectColor(skinColors, number / 3)
  const hairColor = selectColor(hairColors, number / 2)
  const clothesColor = selectColor(clothesColors, number)
  const scarfColor = selectColor(clothesColors, number / 4)
  const hasScarf = isWoman && number % 3 === 1
  const hasBeard = !isWoman && number % 3 === 0

  const shapesFromBackToFront = [
    `<rect width="80" height="80" fill="${selectColor(backgroundColors, number)}"/>`,
    isWoman && !hasScarf ? shape(hairColor, longHair) : '',
    outfit === 'coat' ? shape('#fff', shoulders) + shape(clothesColor, collar) : shape(clothesColor, shoulders),
    hasScarf ? shape(scarfColor, scarf) : shape(skinColor, neck),
    `<ellipse cx="40" cy="37" rx="${hasScarf ? 12 : 13.5}" ry="${hasScarf ? 14 : 15.5}" fill="${skinColor}"/>`,
    hasBeard ? shape(hairColor, beard) : '',
    drawHeadwearOrHair(isWoman, outfit, hasScarf, hairColor),
    eyes,
    mouth,
  ]
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 80 80" width="160" height="160">${shapesFromBackToFront.join('')}</svg>`
}

/** The addresses are like "/people/f-coat-12.svg". */
export const servePortraits = (request: IncomingMessage, response: ServerResponse, next: () => void) => {
  const [, sex, outfit, number] = request.url?.match(/^\/people\/([fm])-(coat|work|plain)-(\d{1,4})\.svg$/) ?? []
  if (!sex || !outfit) return next()
  response.setHeader('Content-Type', 'image/svg+xml')
  response.setHeader('Cache-Control', 'max-age=86400')
  response.end(drawPortrait(sex === 'f', outfit, Number(number)))
}
