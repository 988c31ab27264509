// @vitest-environment happy-dom
import { render } from 'lit-html'
import { beforeAll, expect, test } from 'vitest'
import { loadTexts } from '../core/langjs'
import { persistent } from '../core/storage/stores'
import { priceVisibility } from '../core/wire/catalogues'
import { productPrice } from './laboratories'

const { hidden, shown, onRequest } = priceVisibility
const noOffer = { privilege: '', offer: '' }

beforeAll(async () => {
  persistent.accountSummary = '1<_>Cabinet<_>dentiste'
  persistent.language = 'en'
  await loadTexts('en', 'all')
})

const displayed = (price: string, discount: string, settings: Parameters<typeof productPrice>[2]) => {
  render(productPrice({ name: 'Onlay', price, discount }, 'RESINE', settings), document.body)
  return document.body.textContent.replace(/\s+/g, ' ').trim()
}

test.each([
  ['the price of a product', '600', '0', { ...noOffer, priceVisibility: shown }, '600'],
  ['that a product is free', '0', '0', { ...noOffer, priceVisibility: shown }, '0'],
  ['the discounted price', '100', '20', { ...noOffer, priceVisibility: shown }, 'instead of 100 80'],
  ['no rounding errors', '19.99', '0.1', { ...noOffer, priceVisibility: shown }, 'instead of 19.99 19.89'],
  ['only their special offer', '150', '20', { ...noOffer, priceVisibility: shown, offer: '15' }, '127.5'],
  [
    'the full price if their special offer is 0 %',
    '150',
    '20',
    { ...noOffer, priceVisibility: shown, offer: '0' },
    '150',
  ],
  ['no price if a privilege hides it', '9', '0', { ...noOffer, priceVisibility: shown, privilege: hidden }, ''],
  ['the price if only a privilege shows it', '9', '0', { ...noOffer, priceVisibility: hidden, privilege: shown }, '9'],
  ['a button to request the price', '9', '0', { ...noOffer, priceVisibility: onRequest }, 'Request a price : Onlay'],
  [
    'the same button if the setting is unknown',
    '9',
    '0',
    { ...noOffer, priceVisibility: '' },
    'Request a price : Onlay',
  ],
])('shows practices %s', (_, price, discount, settings, expected) => {
  persistent.permissions = 'admin'
  expect(displayed(price, discount, settings)).toBe(expected)
})

test.each(Object.values(priceVisibility))(
  'hides the price from users without the right to see it (visibility "%s")',
  visibility => {
    persistent.permissions = 'y,y-1-1-0'
    expect(displayed('9', '0', { ...noOffer, priceVisibility: visibility })).toBe('****')
  },
)
