import { expect, test } from 'vitest'
import { cityListCodec, countryList, languageListCodec } from './choices'
import * as install from './install'
import { decodeResponse, encodeRequestValues } from './verbEncoding'

test('parses the countries, languages and settings that the servers send when the app is set up', () => {
  const countries = 'Maroc,+212,10,0612345678@_@1,Casablanca@__@2,Rabat@___@Malte,+356,8,21000000@_@LISTVILLEVIDE'
  const payload = [
    'on',
    'n@_@0',
    'code@_@1.2',
    '1,fr',
    '1,1',
    'Maroc,TousVilles',
    '+212,10,0612345678',
    'fr,Français@_@ar,العربية',
    countries,
    'n',
    'y',
    'not_found@_@@_@',
    'n,n,1',
    'y',
    '1@_@y@_@Maroc,1,Maârif,100,1,',
  ]
  const data = decodeResponse(install.fetchInstallDataRequest, payload, {})
  expect(data).toMatchObject({
    maintenance: 'n@_@0',
    latestRelease: { installCode: 'code', version: '1.2' },
    isPhoneBlocked: false,
    requiresPosition: true,
    canHideUsers: true,
    guest: {
      offered: true,
      automatic: true,
      account: { country: 'Maroc', city: '1', district: 'Maârif', user: '100', state: '1', pin: '' },
    },
  })
  expect(languageListCodec.read(data.languages)[1]).toEqual({ key: 'ar', label: 'العربية' })
  const [first, second] = countryList.read(data.countries)
  expect(first?.record).toBe('Maroc,+212,10,0612345678')
  expect([first?.cities, second?.cities, 'Valette'].map(cities => cityListCodec.read(cities ?? '').at(-1))).toEqual([
    { key: '2', label: 'Rabat' },
    undefined,
    { key: 'Valette', label: 'Valette' },
  ])
})

test('encodes the parameters of the requests that set up the app in the order that the servers expect', () => {
  const contact = { contact: 'a@b.c', language: 'fr', device: 'd' }
  expect([
    encodeRequestValues(install.fetchInstallDataRequest, { device: 'd', platform: 'Android', position: '' }),
    encodeRequestValues(install.resendEmailCodeRequest, { ...contact, sentCode: '0042' }),
  ]).toEqual(['d<@>Android<@>vide', 'a@b.c<@>fr<@>d<@>0042'])
})
