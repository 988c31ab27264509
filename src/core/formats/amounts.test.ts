// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { persistent } from '../storage/stores'
import { amountToNumberText, discountedPrice, formatAmount, formatPrice, formatPriceOrDash } from './amounts'

test.each([
  ['149,90', '149.9'],
  ['7 500,00', '7500'],
  ['7\u202f500', '7500'],
  ['1.200,50', '1200.5'],
  ['1,200.50', '1200.5'],
  ['1.234.567', '1234567'],
  ['1.200', '1200'],
  ['12,500', '12500'],
  ['١٤٩٫٩٠', '149.9'],
  ['١٤٩،٩٠', '149.9'],
  ['150.00 DH', '150'],
  ['Dh. 50', '50'],
  ['150,00 د.م.', '150'],
  ['د.م. 1500', '1500'],
  ['د.م.150.00', '150'],
  ['149,,90', '149.9'],
  [',149,90', '149.9'],
  ['0120', '120'],
  ['99,', '99'],
  [',5', '0.5'],
  ['0', '0'],
  ['', ''],
  ['vide', ''],
])('parses the amount "%s" as "%s"', (typed, number) => {
  expect(amountToNumberText(typed)).toBe(number)
})

test('rounds amounts to the currency’s decimals and omits trailing zeros', () => {
  persistent.currency = 'DH-MAD'
  expect([19.99 - 0.1, '0.10', '1200.505', 1259 * 0.075, 150000, '', '**', 1e-9].map(formatAmount)).toEqual([
    '19.89',
    '0.1',
    '1200.51',
    '94.43',
    '150000',
    '',
    '**',
    '0',
  ])
  expect(['89.50', 150000, '1\u202f311', '1 311,50'].map(value => formatPriceOrDash(value))).toEqual([
    '89.5 DH',
    '150000 DH',
    '1311 DH',
    '1311.5 DH',
  ])
  persistent.currency = 'DT-TND'
  expect([formatPrice(4 * 1.575), formatPrice('1.575'), amountToNumberText('1,575')]).toEqual([
    '6.3 DT',
    '1.575 DT',
    '1.575',
  ])
  persistent.currency = ''
  expect(formatPrice('12')).toBe('12')
})

test('subtracts the discount from the price, and returns 0 if there is no price', () => {
  expect([
    discountedPrice('150', '20'),
    discountedPrice('19.99', '0.1'),
    discountedPrice('', '20'),
    discountedPrice('80', ''),
  ]).toEqual(['130', '19.89', '0', '80'])
})
