// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { formatPrice } from '../core/formats/amounts'
import { optionLabel, unitPrice } from './checkout'

test.each([
  ['100', '20', { plus: '', minus: '0' }, '80', 'M'],
  ['19.99', '0.1', { plus: '0', minus: '' }, '19.89', 'M'],
  ['100', '0', { plus: '5', minus: '' }, '105', `M (+ ${formatPrice(5)})`],
  ['100', '0', { plus: '', minus: '20' }, '80', `M (- ${formatPrice(20)})`],
  ['100', '0', { plus: '260', minus: '20.5' }, '339.5', `M (+ ${formatPrice(239.5)})`],
  ['', '20', { plus: '', minus: '' }, '0', 'M'],
])(
  'a price of %s with a discount of %s and the option %o results in %s',
  (price, discount, option, finalPrice, label) => {
    expect(unitPrice({ price, discount }, option)).toBe(finalPrice)
    expect(optionLabel({ ...option, label: 'M' })).toBe(label)
  },
)
