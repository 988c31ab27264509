// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { isDiscountTooHigh, pricesToSave } from './productEditor'

test.each([
  ['100', '', false],
  ['100', '20', false],
  ['050', '07', false],
  ['100', '100', true],
  ['100', '150', true],
  ['', '20', false],
])('for the price "%s", a discount of "%s" is too high: %s', (price, discount, isTooHigh) => {
  expect(isDiscountTooHigh(price, discount)).toBe(isTooHigh)
})

test.each([
  ['100', '0', { price: '100', discount: '0' }],
  ['100', '', { price: '100', discount: '0' }],
  ['100', '20', { price: '100', discount: '20' }],
  ['050', '07', { price: '50', discount: '7' }],
  ['100', '100', { price: '100', discount: '100' }],
  ['100', '150', { price: '0', discount: '0' }],
  ['', '20', { price: '0', discount: '0' }],
  ['0', '', { price: '0', discount: '0' }],
  ['100', 'vide', { price: '100', discount: '0' }],
])('for the price "%s" and the discount "%s", saves %o', (price, discount, saved) => {
  expect(pricesToSave({ price, discount })).toEqual(saved)
})
