import { expect, test } from 'vitest'
import {
  confirmDeliveryRequest,
  fetchCartPricesRequest,
  fetchStoreProductRequest,
  listOrdersRequest,
  listPaymentModesRequest,
  listStoreClassesAndOffersRequest,
  listStoreProductsRequest,
  placeOrderRequest,
  storedCart,
} from './store'
import type { Verb } from './verb'
import { decodeResponse, encodeRequestValues } from './verbEncoding'

const read = <V extends Verb>(verb: V, reply: string) => decodeResponse(verb, reply.split('<@>'), {})

const common = { id: '7', class: '3', name: 'Alginate', price: '62', discount: '5', brand: 'Dentalis', stock: '9' }

test('parses the products in the store’s offers, categories and cart', () => {
  expect(
    read(
      listStoreClassesAndOffersRequest,
      'on<@>1174<@>3<_>Empreinte<_>e.png<_>8<@>7<_>3<_>Alginate<_>a.png<_>62<_>5<_>Dentalis<_>9<_>Empreinte<_>0661<_>12',
    ),
  ).toMatchObject({
    classes: [{ id: '3', name: 'Empreinte', photo: 'e.png', count: '8' }],
    offers: [{ ...common, photo: 'a.png', className: 'Empreinte', whatsapp: '0661', points: '12' }],
  })
  expect(
    read(
      listStoreProductsRequest,
      'on<@>1174<@>7<_>3<_>Alginate<_>a.png<_>62<_>5<_>Dentalis<_>9<_>Empreinte<_>2026-09-01<_>0661<_>12',
    ).rows,
  ).toMatchObject([{ ...common, added: '2026-09-01', whatsapp: '0661', points: '12' }])
  expect(read(listStoreProductsRequest, 'on<@>1174<@>stop').rows).toEqual([])
  expect(
    read(
      fetchCartPricesRequest,
      'on<@>1174<@>7<_>Alginate<_>57<_>a.png<_>4<_>Empreinte<_>3<_>62<_>5<_>Dentalis<_>9<_>0661<_>2<_>114<_>vide<_>vide<@>1<@>114<@>7,2,vide',
    ),
  ).toMatchObject({
    lines: [{ ...common, unitPrice: '57', favouriteId: '4', quantity: '2', total: '114', optionLabel: '', option: '' }],
    count: '1',
    total: '114',
    cart: '7,2,vide',
  })
})

test('parses a product with its photos, video and options', () => {
  const reply =
    'on<@>1174<@>7<_>3<_>Alginate<_>a.png<_>62<_>5<_>Dentalis<_>9<_>Empreinte<_><_>100%25%20neuf<_>vide<@>b.png<__><__>c.png<@>vide<@>71<_>XL<_>5<_>0<_>'
  expect(read(fetchStoreProductRequest, reply)).toMatchObject({
    product: { ...common, description: '100% neuf', option: 'vide' },
    morePhotos: ['b.png', '', 'c.png'],
    videoId: '',
    options: [{ id: '71', label: 'XL', plus: '5', minus: '0' }],
  })
  expect(read(fetchStoreProductRequest, 'on<@>1174<@>vide').product).toBeUndefined()
})

test('sends the selected product option with an order, or the placeholder "vide" if the product has no options', () => {
  const order = { id: '7', quantity: '2', unitPrice: '57', mode: 'Credit' }
  const sent = (option: { id: string; label: string }) => encodeRequestValues(placeOrderRequest, { ...order, option })
  expect(sent({ id: '71', label: 'XL' })).toBe('7<@>2<@>57<@>Credit<@>71<@@>XL')
  expect(sent({ id: '', label: '' })).toBe('7<@>2<@>57<@>Credit<@>vide')
})

test('parses the payment methods and the orders of an account', () => {
  expect(read(listPaymentModesRequest, 'on<@>1174<@>y<@>y<_>35<@>vide<@>x')).toMatchObject({
    cash: true,
    credit: { limited: true, used: '35' },
    paypal: '',
    visa: 'x',
  })
  const order =
    '810<_>28/09/2026<_>1<_>1<_>3<_>En route<_>7<_>2<_>57<_>Alginate<_>a.png<_>Empreinte<_>Salma<_>114<_>y<_>Especes<_>'
  const { orders } = read(listOrdersRequest, `on<@>1174<@>${order}`)
  expect(orders).toMatchObject([
    {
      id: '810',
      user: '1',
      state: '3',
      stage: 'En route',
      unitPrice: '57',
      total: '114',
      canReceive: true,
      option: '',
    },
  ])
})

test('parses the words that say whether a delivery was confirmed', () => {
  const outcomeOf = (word: string) => read(confirmDeliveryRequest, `on<@>1174<@>${word}`).outcome
  expect(['ON', 'OFF', 'ERROR', ''].map(outcomeOf)).toEqual(['on', 'off', 'vide', 'off'])
})

test('stores and restores the products in the cart', () => {
  const lines = [
    { product: '7', quantity: '2', option: '' },
    { product: '7', quantity: '1', option: '71' },
  ]
  expect(storedCart.write(lines)).toBe('7,2,vide<@@>7,1,71')
  expect(storedCart.read('7,2,vide<@@>7,1,71')).toEqual(lines)
  // An empty cart is stored as an empty text.
  expect([storedCart.write([]), storedCart.read('')]).toEqual(['', []])
})
