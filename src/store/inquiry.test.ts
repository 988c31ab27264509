// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { persistent } from '../core/storage/stores'
import { storeConfigCodec } from '../core/wire/configuration'
import { inquiryMessage } from './inquiry'

const product = { id: '7', name: 'Turbine', price: '1700 DH', whatsapp: '' }
const store = storeConfigCodec.read(`${'<_>'.repeat(13)}y<_>0661000010<_>Bonjour,<_>Réf. `)

test('sends a question to the store if the product has no seller of its own', () => {
  expect(inquiryMessage({ ...product, whatsapp: '0661000011' }, store)).toEqual({
    phoneNumber: '0661000011',
    text: 'NAME : \nTurbine\n PRIX : \n1700 DH \n\n MirVale://ref=7',
  })
  expect(inquiryMessage(product, store)).toEqual({
    phoneNumber: '0661000010',
    text: 'Bonjour,\n\n NAME : \nTurbine\n PRIX : \n1700 DH\n\nRéf. 7',
  })
  expect(inquiryMessage(product, { ...store, whatsapp_Afiche: '' })).toBeUndefined()
  expect(inquiryMessage(product, { ...store, whatsapp_Tele: 'vide' })).toBeUndefined()
  persistent.guestMode = '2'
  expect(inquiryMessage({ ...product, whatsapp: '0661000011' }, store)).toBeUndefined()
})
