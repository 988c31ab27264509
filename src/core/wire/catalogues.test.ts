import { expect, test } from 'vitest'
import {
  addCatalogueProductRequest,
  changeCatalogueProductRequest,
  fetchOwnCatalogueRequest,
  specialOfferRequests,
} from './catalogues'
import { decodeResponse, encodeRequestValues, encodeResponse } from './verbEncoding'

test('parses a laboratory’s own catalogue', () => {
  const reply =
    'on<@>1174<@>7<_>ODF<_>y<@>3<_>7<_>Disjoncteur<_>fin<_>250<_>50<_>n<__>4<_>7<_>Contention<_><_>90<_>0<_>y<@>ODF<__>TCS<@>y<@>3<@>colis<@>vide<@>12<@>4'
  const menu = decodeResponse(fetchOwnCatalogueRequest, reply.split('<@>'), {})
  expect(menu).toMatchObject({
    classes: [{ id: '7', name: 'ODF', shown: true }],
    products: [
      { id: '3', class: '7', name: 'Disjoncteur', description: 'fin', price: '250', discount: '50', shown: false },
      { id: '4', name: 'Contention', description: '', price: '90', discount: '0', shown: true },
    ],
    offered: ['ODF', 'TCS'],
    hasPlan: true,
    parcels: '3',
    planOptions: 'colis',
    priceVisibility: '0',
    privileges: '12',
    offers: '4',
  })
  expect(encodeResponse(fetchOwnCatalogueRequest, '1174', menu)).toBe(reply.replace('<@>vide<@>12', '<@>0<@>12'))
  expect(decodeResponse(fetchOwnCatalogueRequest, ['on', '1174', 'vide', 'vide'], {})).toMatchObject({
    classes: [],
    priceVisibility: '0',
  })
})

test('encodes a laboratory’s products and parses its special offers in the servers’ format', () => {
  const product = { id: '3', class: '7', name: 'Onlay', price: '0', discount: '0', description: '', offered: '12' }
  const practiceKind = 'dentiste'
  expect(encodeRequestValues(addCatalogueProductRequest, { product, practiceKind })).toBe(
    '7<_>Onlay<_>0<_>0<_><_>12<@>dentiste',
  )
  expect(encodeRequestValues(changeCatalogueProductRequest, { product })).toBe('3<_>0<_>0<_>')
  expect(
    decodeResponse(specialOfferRequests.list, ['on', '1174', '9<_>Cabinet<_>dentiste<_>Rabat<_>vide<_>12.5'], {})
      .dentists,
  ).toEqual([{ id: '9', name: 'Cabinet', kind: 'dentiste', city: 'Rabat', icon: '', value: '12.5' }])
})
