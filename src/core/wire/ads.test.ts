import { expect, test } from 'vitest'
import { type AdKind, jobAdRequests, secondHandAdRequests } from './ads'
import type { Fields } from './codec'
import type { Verb } from './verb'
import { decodeResponse, encodeRequestValues, encodeResponse } from './verbEncoding'

const verbs = { DERIRIRIVERIV: secondHandAdRequests, JOBESTAGE: jobAdRequests }

/** Reads the fields of a response, and expects that writing the result returns the same fields. */
const readAndCompare = <R extends Fields>(verb: Verb<Fields, R>, ...fields: string[]) => {
  const read = decodeResponse(verb, ['on', '1174', ...fields], {})
  expect(encodeResponse(verb, '1174', read)).toBe(['on', '1174', ...fields].join('<@>'))
  return read
}

test('parses responses with lists of second-hand ads or job ads', () => {
  // Only job ads have a description.
  const rows: [AdKind, string, object][] = [
    [
      'DERIRIRIVERIV',
      '7<_>Fauteuil<_>Rabat<_>120<_>/a_RESIZE.jpg<_>2 mai<_>1777<__>8<_>Lampe<_>ALL<_><_><_>1 mai<_>1776',
      { figure: '120' },
    ],
    [
      'JOBESTAGE',
      '7<_>Emploi<_>Rabat<_>3<_><_>2 mai<_>1777<_>Un prothésiste',
      { figure: '3', description: 'Un prothésiste' },
    ],
  ]
  for (const [kind, text, first] of rows) {
    const option = 'n<_>n<_>5<_>1<_>3'
    const reply = readAndCompare(verbs[kind].list, text, option)
    expect(reply.rows[0]).toMatchObject({ id: '7', city: 'Rabat', date: '2 mai', time: '1777', ...first })
    expect(reply.summary).toEqual({
      sectionBlocked: false,
      userBlocked: false,
      y: '5',
      n: '1',
      e: '3',
    })
  }
  for (const end of ['stop', 'vide', ''])
    expect(decodeResponse(jobAdRequests.list, ['on', '1174', end], {}).rows).toEqual([])
  readAndCompare(secondHandAdRequests.listOwn, '7<_>Fauteuil<_>Rabat<_>120<_>')
  readAndCompare(jobAdRequests.listOwn, '7<_>Emploi<_>ALL<_>3<_><_>Un prothésiste')
})

test('parses the state, owner and renewal option of the user’s own ads', () => {
  const ad = (city: string) =>
    `7<_>2 mai<_>1 juin<_>Cabinet<_>Salma<_>${city}<_>12<_>0612<_>+212612<_>Fauteuil<_>50%25%20neuf<_>120<_>/1_RESIZE.jpg<_>/2<__><__>/4<__><__><__><__><__><__>`
  const photos = ['/2', '', '/4', '', '', '', '', '', '']
  expect(readAndCompare(secondHandAdRequests.fetchPublished, ad('Rabat')).ad).toMatchObject({
    description: '50% neuf',
    photos,
  })
  expect(readAndCompare(jobAdRequests.fetchOwn, `${ad('2@Rabat')}<_>e<_>1<_>1<_>y`).ad).toMatchObject({
    city: { key: '2', label: 'Rabat' },
    photos,
    state: 'e',
    ownerAccount: '1',
    renewable: true,
  })
  expect(readAndCompare(jobAdRequests.fetchOwn, `${ad('ALL')}<_>y<_>1<_>1<_>n`).ad).toMatchObject({
    city: { key: 'ALL' },
  })
  expect(decodeResponse(jobAdRequests.fetchOwn, ['on', '1174', 'vide'], {}).ad).toBeUndefined()
})

test('reads the servers’ placeholder "vide" in an ad as empty text, but never sends it for empty text', () => {
  const none = { phone: '', whatsapp: '', description: '', photo: '' }
  const record = '7<_>2 mai<_>1 juin<_>Cabinet<_>Salma<_>vide@vide<_>12<_>vide<_>vide<_>Fauteuil<_>vide<_>120<_>vide<_>'
  const { ad } = decodeResponse(secondHandAdRequests.fetchOwn, ['on', '1174', record], {})
  expect(ad).toMatchObject({ ...none, city: { key: '', label: '' } })
  const text = { title: 'Fauteuil', figure: '120', city: 'ALL', ...none }
  expect(encodeRequestValues(secondHandAdRequests.editText, { id: '7', input: text })).toBe(
    '7<@>Fauteuil<_><_><_><_>120<_>ALL',
  )
})

test('reads all ten photos of an ad, with an empty text for each missing photo', () => {
  const { listPhotos } = jobAdRequests
  expect(readAndCompare(listPhotos, '/1<_><_><_><_><_><_><_><_><_>').photos).toEqual(['/1', ...Array(9).fill('')])
  expect(readAndCompare(listPhotos, '<_>'.repeat(9)).photos).toEqual(Array(10).fill(''))
  // The ad no longer exists.
  expect(readAndCompare(listPhotos, 'vide').photos).toBeUndefined()
})

test('encodes the parameters of ad requests in the order that the servers expect', () => {
  const input = { title: 'Lampe', description: 'a<_>b', phone: '', whatsapp: '+212612', figure: '0', city: 'ALL' }
  // A missing last value is left out.
  const values = [
    [encodeRequestValues(jobAdRequests.list, { offset: 'n', anchor: '0', autoDelete: undefined }), 'n<@>0'],
    [encodeRequestValues(jobAdRequests.list, { offset: '20', anchor: '1777', autoDelete: 'y' }), '20<@>1777<@>y'],
    [encodeRequestValues(jobAdRequests.fetchOwn, { id: '7', renewable: undefined }), '7'],
    [
      encodeRequestValues(secondHandAdRequests.create, { input, lifetime: '30' }),
      'Lampe<_>a< _>b<_><_>+212612<_>0<_>ALL<@>30',
    ],
    [
      encodeRequestValues(secondHandAdRequests.addPhoto, {
        id: '7',
        name: 'a_RESIZE.jpg?1',
        base: '/up',
        slot: '3',
      }),
      '7<@>a_RESIZE.jpg?1<@>/up<@>3',
    ],
  ]
  for (const [written, wire] of values) expect(written).toBe(wire)
})
