import { execFileSync } from 'node:child_process'
import { describe, expect, test } from 'vitest'
import {
  count,
  escapeSeparators,
  list,
  optional,
  rawText,
  safeDecodeUri,
  separatedFields,
  separatedTexts,
  text,
  textOrVide,
  uriEncodedText,
  yesNo,
} from './codec'
import { decrypt, decryptResponse, ERROR_DECRYPTED, encrypt } from './envelope'
import { reads } from './verb'
import { buildRequestText, decodeResponse, encodeRequestValues, encodeResponse } from './verbEncoding'

describe('encryption', () => {
  const passphrase = 'un mot de passe'
  const openssl = (input: Buffer, ...options: string[]) =>
    execFileSync('openssl', ['enc', '-aes-256-cbc', '-md', 'md5', '-pass', `pass:${passphrase}`, ...options], {
      input,
      stdio: ['pipe', 'pipe', 'ignore'],
    })

  test('encrypts and decrypts messages in the same format as OpenSSL', () => {
    const message = 'RD@CompteUser_list@apps1@مرحبا "é" \n'
    const [, ct = '', iv = '', salt = ''] =
      atob(encrypt(passphrase, message)).match(/^([\w+/=]+)@1@([0-9a-f]{32})@2@([0-9a-f]{16})$/) ?? []
    const salted = Buffer.concat([Buffer.from('Salted__'), Buffer.from(salt, 'hex'), Buffer.from(ct, 'base64')])
    expect(openssl(salted, '-d').toString()).toBe(JSON.stringify(message))

    const encrypted = openssl(Buffer.from(JSON.stringify(message)))
    const envelope = `${encrypted.subarray(16).toString('base64')}@1@${iv}@2@${encrypted.subarray(8, 16).toString('hex')}`
    expect(decrypt(passphrase, btoa(envelope))).toBe(message)
  })

  test('encrypts the same text differently each time, and rejects damaged text', () => {
    const envelope = encrypt(passphrase, 'a')
    expect(encrypt(passphrase, 'a')).not.toBe(envelope)
    for (const invalid of ['', 'vide', '%%%', btoa('no joints'), envelope.slice(0, -8), btoa('AAAA@1@00@2@zz')])
      expect(decrypt(passphrase, invalid)).toBe(ERROR_DECRYPTED)
    expect(decrypt('another', envelope)).toBe(ERROR_DECRYPTED)
  })

  test('decrypts short and long responses', async () => {
    // Long texts are decrypted by the browser itself, which is faster.
    for (const text of ['on<@>1174', 'مرحبا é '.repeat(5000)]) {
      const sent = encrypt(passphrase, text)
      expect(await decryptResponse(passphrase, sent)).toBe(text)
      expect(await decryptResponse('another', sent)).toBe(ERROR_DECRYPTED)
    }
  })
})

test('parses a response with missing, empty or malformed fields instead of failing', () => {
  const rows = list('<__>', separatedFields('<_>', { id: text, shown: yesNo, price: count, note: text }))
  expect(rows.read('7<_>y<_>50<_>vide<__>8')).toEqual([
    { id: '7', shown: true, price: 50, note: '' },
    { id: '8', shown: false, price: 0, note: '' },
  ])
  expect([rows.read(''), rows.read('vide'), rows.write([])]).toEqual([[], [], 'vide'])
  expect([optional(text).read('vide'), optional(text).write(undefined)]).toEqual([undefined, 'vide'])
  const missing = undefined as never
  expect([text, uriEncodedText, count, textOrVide].map(codec => codec.write(missing))).toEqual(['', '', '', 'vide'])
  expect([
    safeDecodeUri('50% off'),
    safeDecodeUri('a%20b'),
    uriEncodedText.read(uriEncodedText.write('é <@>')),
  ]).toEqual(['50% off', 'a b', 'é <@>'])
})

test('escapes all separators of the servers’ protocol in typed text', () => {
  for (const separator of ['<@>', '<@@>', '<_>', '<__>', '<___>', '<_-_>', '@_@', '@__@', '@___@'])
    expect(escapeSeparators(`a${separator}b`).split(separator)).toHaveLength(1)
  expect(escapeSeparators('a < b, c > d, e_f@g.h')).toBe('a < b, c > d, e_f@g.h')
})

test('sends a text that ends in the middle of an emoji without the remaining half', () => {
  expect(buildRequestText('RD3', 'Module=SAVE', '🦷🦷'.slice(0, -1))).toBe('RD3@Module=SAVE@apps1@%F0%9F%A6%B7')
})

test('encodes the fields of a request, and parses the rows of its response', () => {
  const row = separatedTexts('<_>', 'id', 'title')
  const LIST = reads('RD3', 'Module=LIST', { offset: text, search: text, own: rawText }, { rows: list('<__>', row) })
  const session = { token: 't', language: 'ar', installCode: 'i' }
  const values = encodeRequestValues(LIST, { offset: '0', search: 'pince<@>9', own: '4<_>admin' }, session)
  expect(values).toBe('t<@>ar<@>i<@>0<@>pince< @>9<@>4<_>admin')
  expect(buildRequestText('RD3', 'Module=LIST', 'é@<@>')).toBe('RD3@Module=LIST@apps1@%C3%A9%40%3C%40%3E')
  const PAGE = reads('RD3', 'Module=PAGE', { offset: text, city: optional(text), price: optional(text) })
  expect([encodeRequestValues(PAGE, { offset: '0', price: '9' }), encodeRequestValues(PAGE, { offset: '0' })]).toEqual([
    '0<@>vide<@>9',
    '0',
  ])

  const payload = encodeResponse(LIST, '1174', { rows: [{ id: '1', title: 'Pince' }] })
  expect(payload).toBe('on<@>1174<@>1<_>Pince')
  expect(decodeResponse(LIST, payload.split('<@>'), {})).toEqual({ code: '1174', rows: [{ id: '1', title: 'Pince' }] })
})
