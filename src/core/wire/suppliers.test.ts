import { expect, test } from 'vitest'
import type { Fields } from './codec'
import { listShopProductsRequest, listShopsRequest, supplierProductRequests } from './suppliers'
import type { Verb } from './verb'
import { decodeResponse, encodeRequestValues, encodeResponse } from './verbEncoding'

/** Reads the fields of a response, and expects that writing the result returns the same fields. */
const readAndCompare = <R extends Fields>(verb: Verb<Fields, R>, ...fields: string[]) => {
  const read = decodeResponse(verb, ['on', '1174', ...fields], {})
  expect(encodeResponse(verb, '1174', read)).toBe(['on', '1174', ...fields].join('<@>'))
  return read
}

test('parses responses with a supplier’s shop, statistics and subscription', () => {
  const shop = '5<_>Atlas<_>12<_>4<_>fournisseur<_>vide<_>vide<_>ALL<_><_>0522<_>0661<_>33.57,-7.58'
  expect(
    readAndCompare(supplierProductRequests.fetchShop, shop, '1<_>2<_>3<_>4<_>5<_>6<_>7<_>8<_>9', 'AbonnementON'),
  ).toMatchObject({
    shop: { name: 'Atlas', icon: '', city: 'ALL', phone: '0522' },
    visits: { shopAll: '4', productsDay: '5', published: '9' },
    subscription: true,
  })
  expect(
    decodeResponse(supplierProductRequests.fetchFormOptions, ['on', '1174', 'LISTVIDE', 'vide', '', 'vide'], {}),
  ).toMatchObject({ sections: [], subscription: false, service: '', morePhotos: '1' })
  const row = '9<_>5<_>Atlas<_>/a.svg<_>0522<_>Rabat<_>vide<_>12<_>4<_>vide'
  expect(readAndCompare(listShopsRequest, row).shops[0]).toMatchObject({
    id: '5',
    district: '',
    stars: '4',
    whatsapp: '',
  })
})

test('parses a product’s price and discount both in lists and on the product’s page', () => {
  // Lists contain the discount before the price, the product's own page contains it after the price.
  const sections = '7<_>Gants@___@8<_>Cire'
  expect(readAndCompare(supplierProductRequests.listOwn, '3<_>Gants<_>10<_>89<_>/a.svg<_>7', sections)).toMatchObject({
    products: [{ discount: '10', price: '89', section: '7' }],
    sections: [
      { id: '7', name: 'Gants' },
      { id: '8', name: 'Cire' },
    ],
  })
  readAndCompare(supplierProductRequests.listOffers, '3<_>Gants<_>10<_>89<_>')
  const photos = '/2<__><__><__><__><__><__><__><__>'
  const product = `3<_>2 mai<_>Atlas<_>Salma<_>12<_>Gants<_>50%25<_>89<_>/1<_>${photos}<_>e<_>5<_>1<_>10<_>all<_>`
  expect(
    readAndCompare(supplierProductRequests.fetchOwn, product, 'AbonnementON', '4', 'LISTVIDE').product,
  ).toMatchObject({ description: '50%', price: '89', state: 'e', ownerAccount: '5', discount: '10', section: '' })
})

test('encodes the parameters of requests for suppliers’ products in the order that the servers expect', () => {
  const input = { title: 'Gants', description: 'a<@>b', price: '89', discount: '0', section: '' }
  expect(encodeRequestValues(supplierProductRequests.editText, { id: '3', input })).toBe(
    '3<@>Gants<_>a< @>b<_>89<_>0<_>',
  )
  expect(encodeRequestValues(listShopProductsRequest, { shop: '5', tab: 'Offre', section: '' })).toBe('5<@>Offre<@>')
})
