import { expect, test } from 'vitest'
import { listTradespeopleRequest, listTradesRequest } from './trades'
import { decodeResponse } from './verbEncoding'

test('parses responses with lists of trades and tradespeople', () => {
  const { trades, choices } = decodeResponse(
    listTradesRequest,
    ['on', '1174', 'y', '12<_>Plomberie<_>photo/p.webp<_>3<__>13<_>Peinture<_><_>', '12<_>Plomberie,13<_>Peinture'],
    {},
  )
  expect(trades.map(({ id, people }) => [id, people])).toEqual([
    ['12', 3],
    ['13', 0],
  ])
  expect(choices).toEqual([
    { id: '12', name: 'Plomberie' },
    { id: '13', name: 'Peinture' },
  ])

  const person = '5<_>12<_>Karim<_>vide<_>vide<_>0612<_>Rabat<_>Agdal<_>8'
  const { people, votes } = decodeResponse(listTradespeopleRequest, ['on', '1174', person, '1<_>40'], {})
  expect(people).toMatchObject([{ photo: '', phone: '', phone2: '0612', city: 'Rabat', votes: 8 }])
  expect(votes.all).toBe(40)
})
