// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { persistent } from '../storage/stores'
import { formatCount } from './counts'

test.each([
  ['fr', '5 Points', '0 Points'],
  ['ar', 'Points: 5', 'Points: 0'],
])('formats a number with a noun in the language "%s"', (language, five, none) => {
  persistent.language = language
  expect([formatCount('5', 'Points'), formatCount('', 'Points')]).toEqual([five, none])
})
