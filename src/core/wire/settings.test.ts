import { expect, test } from 'vitest'
import { changeAccountInfoRequest, fetchAccountInfoRequest } from './settings'
import { decodeResponse, encodeRequestValues } from './verbEncoding'

test('reads the servers’ placeholder "vide" as a missing phone number, but never sends it', () => {
  const response = '5<_>Atlas<_>dentiste<_>vide<_>0612<_>Rabat<_>vide<_>vide'
  const { record: account } = decodeResponse(fetchAccountInfoRequest, ['on', '1174', response], {})
  expect(account).toMatchObject({ phone: '', whatsapp: '0612', district: '', position: '' })
  expect(account && encodeRequestValues(changeAccountInfoRequest, { account })).toBe('5<_><_>0612<_>')
})
