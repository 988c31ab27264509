import { expect, test } from 'vitest'
import { fetchPlatformStatisticsRequest, listAllUsersRequest, listWaitingAdsRequest } from './director'
import { decodeResponse } from './verbEncoding'

test('parses the statistics, users and ads for the director’s screens', () => {
  const { counts } = decodeResponse(
    fetchPlatformStatisticsRequest,
    ['on', '1174', '1<_>2<_>3<_>4<_>5<_>6<_>7<_>8<_>9'],
    {},
  )
  expect(counts).toMatchObject({ users: '1', laboratoire_dentaire: '5', chirurgien_dentiste: '7', ads: '9' })
  expect(decodeResponse(fetchPlatformStatisticsRequest, ['on', '1174', 'vide'], {}).counts).toBeUndefined()

  const LISTEINFO = '7<_>1<_>Salma<_>F<_>2 mai<_><_><_><_>0612<_><_>Rabat<_>Agdal<_>3 mai<_>38'
  expect(decodeResponse(listAllUsersRequest, ['on', '1174'], { LISTEINFO }).rows).toMatchObject([
    { id: '7', name: 'Salma', registered: '2 mai', phone: '0612', district: 'Agdal', entered: '3 mai' },
  ])

  const ad =
    '5<_>2 mai<_>n<_>1<_>7<_>Cabinet<_>Salma<_>ALL<_>Fauteuil<_><_>/a.jpg<_><_><_>dentiste<_>bonne_occasion<_>3'
  expect(decodeResponse(listWaitingAdsRequest, ['on', '1174', ad], {}).rows).toMatchObject([
    { accountName: 'Cabinet', userName: 'Salma', city: 'ALL', photo: '/a.jpg', accountKind: 'dentiste' },
  ])
})
