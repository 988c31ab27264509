// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { persistent } from '../storage/stores'
import { discountedPrice, formatAmount, formatPriceOrDash, toWholeNumber } from './amounts'

test.each([
  ['149,90', '149'],
  ['7 500,00', '7500'],
  ['1.200,50', '1200'],
  ['1.200', '1200'],
  ['١٤٩٫٩٠', '149'],
  ['0120', '120'],
  ['99,', '99'],
  ['0', ''],
])('reads the typed amount "%s" as "%s"', (typed, number) => {
  expect(toWholeNumber(typed)).toBe(number)
})

test('shows amounts as received, and calculated ones without rounding errors', () => {
  persistent.currency = 'DH-MAD'
  expect(['50.00', '0', ''].map(formatPriceOrDash)).toEqual(['50.00 DH', '-', '-'])
  expect([19.99 - 0.1, 3 * 1.1, '150.00'].map(formatAmount)).toEqual(['19.89', '3.3', '150'])
  persistent.currency = ''
  expect(formatPriceOrDash('12')).toBe('12')
})

test('subtracts the discount from the price, and returns 0 if there is no price', () => {
  expect([
    discountedPrice('150', '20'),
    discountedPrice('19.99', '0.1'),
    discountedPrice('', '20'),
    discountedPrice('80', ''),
  ]).toEqual(['130', '19.89', '0', '80'])
})
