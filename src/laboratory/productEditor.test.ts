// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { applyDiscount, priceAndDiscountToSave } from './productEditor'

test.each([
  ['100', '0', { discount: '0', sellingPrice: '100' }],
  ['100', '', { discount: '', sellingPrice: '100' }],
  ['100', '20', { discount: '20', sellingPrice: '80' }],
  ['050', '07', { discount: '07', sellingPrice: '43' }],
  ['100', '100', { discount: '0', sellingPrice: '100' }],
  ['100', '150', { discount: '0', sellingPrice: '100' }],
  ['', '20', { discount: '20', sellingPrice: '0' }],
  ['0', '', { discount: '', sellingPrice: '0' }],
])('for the price "%s" and the discount "%s", displays %o', (price, discount, displayed) => {
  expect(applyDiscount(price, discount)).toEqual(displayed)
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
  expect(priceAndDiscountToSave(price, discount)).toEqual(saved)
})
