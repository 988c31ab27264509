// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { persistent } from '../core/storage/stores'
import { storeConfigCodec } from '../core/wire/configuration'
import type { ProductSummary } from '../core/wire/store'
import { inquiryMessage } from './product'

const product = { id: '7', name: 'Turbine', price: '1800', discount: '100', whatsapp: '' } as ProductSummary
const productWithSeller = { ...product, whatsapp: '0661000011' }
const store = {
  ...storeConfigCodec.read(''),
  whatsappEnabled: true,
  whatsappNumber: '0661000010',
  whatsappGreeting: 'Bonjour,',
  whatsappReference: 'Réf. ',
}

test('sends a question about a product to the seller, or to the store if the seller has no number', () => {
  persistent.currency = 'DH-Dirham'
  expect(inquiryMessage(productWithSeller, store)).toEqual({
    phoneNumber: '0661000011',
    text: 'NAME : \nTurbine\n PRIX : \n1700 DH \n\n MirVale://ref=7',
  })
  expect(inquiryMessage(product, store)).toEqual({
    phoneNumber: '0661000010',
    text: 'Bonjour,\n\n NAME : \nTurbine\n PRIX : \n1700 DH\n\nRéf. 7',
  })
})

test('doesn’t let users ask about a product if they are guests or nobody’s WhatsApp number is available', () => {
  expect(inquiryMessage(product, { ...store, whatsappEnabled: false })).toBeUndefined()
  expect(inquiryMessage(product, { ...store, whatsappNumber: '' })).toBeUndefined()
  persistent.guestMode = '2'
  expect(inquiryMessage(productWithSeller, store)).toBeUndefined()
})
