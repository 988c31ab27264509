import { expect, test } from 'vitest'
import { priceVisibility } from '../core/wire/laboratoryMenus'
import { displayedPrice } from './displayedPrice'

const { hidden, shown, onRequest } = priceVisibility
const terms = { priceVisibility: shown, privilege: '', offer: '' }

test.each([
  ['the price of a product', { price: '600', discount: '0' }, terms, { current: '600' }],
  ['the discounted price', { price: '100', discount: '20' }, terms, { current: '80', beforeProductDiscount: '100' }],
  [
    'the price with their special offer, without the public discount',
    { price: '150', discount: '20' },
    { ...terms, offer: '15' },
    { current: '127.5' },
  ],
  [
    'the full price if the special offer is 0 %',
    { price: '150', discount: '20' },
    { ...terms, offer: '0' },
    { current: '150' },
  ],
  [
    'no rounding errors',
    { price: '19.99', discount: '0.1' },
    terms,
    { current: '19.89', beforeProductDiscount: '19.99' },
  ],
  ['no price if a privilege hides the price', { price: '9', discount: '0' }, { ...terms, privilege: hidden }, 'none'],
  [
    'the price if only a privilege shows the price',
    { price: '9', discount: '0' },
    { ...terms, priceVisibility: hidden, privilege: shown },
    { current: '9' },
  ],
  [
    'a button to request the price',
    { price: '9', discount: '0' },
    { ...terms, priceVisibility: onRequest },
    'onRequest',
  ],
  [
    'a button to request the price if the display of prices is unknown',
    { price: '9', discount: '0' },
    { ...terms, priceVisibility: '' },
    'onRequest',
  ],
])('shows dentists %s', (_, product, terms, displayed) => {
  expect(displayedPrice(product, terms, { canSeePrices: true })).toEqual(displayed)
})

test.each(Object.values(priceVisibility))(
  'hides the price from users without the right to see it (visibility "%s")',
  priceVisibility => {
    const product = { price: '9', discount: '0' }
    expect(displayedPrice(product, { ...terms, priceVisibility }, { canSeePrices: false })).toBe('notAllowed')
  },
)
