import { expect, test } from 'vitest'
import { createAccountRequest, signInRequest } from './accounts'
import { deviceUser } from './deviceUsers'
import { guestRecord } from './install'
import { decodeResponse, encodeRequestValues } from './verbEncoding'

test('parses the accounts and settings in the response to a sign-in', () => {
  const rows =
    '11<_>1<_>admin<_>ON<_>c1<_>1<_>l11<_>5<_>Atlas<_>dentiste<_>a.png<_>vide<__>12<_>2<_>user<_>OFF<_>c2<_>0<_>l12<_>vide'
  const payload = `on<@>1152<@>s<@>1<_>admin<@>c1<@>u1<@>vide<@>${rows}<@>y<@>0<@>,/upload,,<@>l11<@>5<_>Atlas<_>dentiste<_>a.png<_>vide`
  const reply = decodeResponse(signInRequest, payload.split('<@>'), {
    VD: '2,Rabat',
    dataconfigration_listinfocomptegeneral: 'y<_>0<@>y<_>5<@>y,n<_>y<@>vide<@>vide',
  })
  expect(reply).toMatchObject({
    defaultAccount: { account: '1', role: 'admin' },
    accounts: [
      { link: '11', account: '1', hasAccess: true, linkToken: 'l11', name: 'Atlas', logo: '' },
      { link: '12', role: 'user', hasAccess: false, state: '0', id: '', name: '' },
    ],
    upload: { address: '/upload' },
    linkToken: 'l11',
    city: { key: '2', label: 'Rabat' },
    configuration: { menuSwitches: 'y,n<_>y', newAccountConfig: '' },
  })
})

test('encodes all fields of a new account in the order that the servers expect', () => {
  const description = {
    name: 'Labo <@@> Fès',
    kind: 'laboratoire_dentaire',
    phone: '0535000000',
    whatsapp: '',
    legalForm: 'SARL',
    companyRegister: '',
    taxId: '',
    city: '4',
    district: 'Atlas',
    position: '34.03,-5',
  }
  const values = { device: 'd', user: '7', language: 'fr', description, patient: '' }
  expect(encodeRequestValues(createAccountRequest, values)).toBe(
    'd<@>7<@>fr<@>Labo < @@> Fès<@@>laboratoire_dentaire<@@>vide<@@>vide<@@>0535000000<@@><@@>vide<@@>vide<@@>vide<@@>SARL<@@><@@><@@>4<@@>Atlas<@@>34.03,-5<@>vide',
  )
})

test('counts every word for a PIN as one, so that nobody signs in without entering it', () => {
  for (const [word, hasPin] of [
    ['', false],
    ['y', true],
    ['vide', true],
  ] as const) {
    expect(Boolean(deviceUser.read(`7<_><_>Salma<_>1<_>${word}<_>a.png`).pin)).toBe(hasPin)
    expect(Boolean(guestRecord.read(`1@_@y@_@Maroc,2,,7,1,${word}`).account.pin)).toBe(hasPin)
  }
})
