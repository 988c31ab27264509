import { expect, test } from 'vitest'
import { clc_prixvent, pricesToSave } from './prices'

test.each([
  // price, discount; the discount and the net price that the form shows; what is saved
  ['100', '0', '0', '100', '100', '0'],
  ['100', '', '', '100', '100', '0'],
  ['100', '20', '20', '80', '100', '20'],
  ['050', '07', '07', '43', '50', '7'],
  ['1 311', '11', '11', '1300', '1311', '11'],
  ['100', '100', '0', '100', '100', '100'],
  ['100', '150', '0', '100', '0', '0'],
  ['', '20', '20', '0', '0', '0'],
  ['0', '', '', '0', '0', '0'],
])('a price of "%s" with "%s" off', (price, typed, discount, net, savedPrice, savedDiscount) => {
  expect(clc_prixvent(price, typed)).toEqual({ discount, net })
  expect(pricesToSave(price, typed)).toEqual({ price: savedPrice, discount: savedDiscount })
})
