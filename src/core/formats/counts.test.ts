// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { Lang_txt, loadTexts } from '../langjs'
import * as txt from '../langjs/txt'
import { persistent } from '../storage/stores'
import { formatCount, formatHourCount } from './counts'

test.each([
  ['fr', ['1 h', '2 h', '3 h', '11 h'], '5 Points'],
  ['ar', ['ساعة', 'ساعتين', '3 ساعات', '11 ساعة'], 'النقاط: 5'],
  ['en', ['1 hour', '2 hours', '3 hours', '11 hours'], '5 Points'],
])('uses the plural forms of the language "%s"', async (language, hours, points) => {
  persistent.language = language
  await loadTexts(language, 'all')
  expect(['1', '2', '3', '11'].map(formatHourCount)).toEqual(hours)
  expect(formatCount('5', Lang_txt[txt.points])).toBe(points)
  expect(formatCount('', Lang_txt[txt.points])).toBe(points.replace('5', '0'))
})
