import { expect, test } from 'vitest'
import { displayedPrice } from './displayedPrice'

const terms = { mode: '1', privilege: '', offer: '' }

test.each([
  ['the price as it is', { price: '600', discount: '0' }, terms, { now: '600' }],
  ['less a discount', { price: '100', discount: '20' }, terms, { now: '80', full: '100' }],
  ['less an offer alone', { price: '150', discount: '20' }, { ...terms, offer: '15' }, { now: '127.5' }],
  [
    'an offer below what everybody gets off',
    { price: '150', discount: '20' },
    { ...terms, offer: '10' },
    { now: '130', full: '150' },
  ],
  ['an offer of nothing', { price: '150', discount: '' }, { ...terms, offer: '0' }, { now: '150' }],
  ['no digits that computing leaves', { price: '19.99', discount: '0.1' }, terms, { now: '19.89', full: '19.99' }],
  ['half a cent goes up', { price: '725', discount: '0' }, { ...terms, offer: '78.18' }, { now: '158.2' }],
  ['a privilege goes before the mode', { price: '9', discount: '0' }, { ...terms, privilege: '0' }, 'none'],
  ['and the other way', { price: '9', discount: '0' }, { ...terms, mode: '0', privilege: '1' }, { now: '9' }],
  ['on demand', { price: '9', discount: '0' }, { ...terms, mode: '2' }, 'onDemand'],
  ['an unknown mode', { price: '9', discount: '0' }, { ...terms, mode: '' }, 'onDemand'],
])('%s', (_, product, terms, shown) => {
  expect(displayedPrice(product, terms, true)).toEqual(shown)
  expect(displayedPrice(product, terms, false)).toBe('hidden')
})
