import { expect, test } from 'vitest'
import {
  announcementRequests,
  fetchOwnAnnouncementRequest,
  listOwnAnnouncementsRequest,
  listUnionsRequest,
  searchUnionMembersRequest,
  tradeUnionKindForAccount,
} from './unions'
import { decodeResponse, encodeRequestValues, encodeResponse } from './verbEncoding'

test('parses a union’s announcements both in lists and on an announcement’s page', () => {
  const row = '7<_>Garde<_>syndicatsD<_>4<_>2 mai<_>1777<_>Le planning<_>vide<_>Union<_>/a_RESIZE.jpg<_>vide<_>vide<_>n'
  const [news] = decodeResponse(listOwnAnnouncementsRequest, ['on', '1174', row], {}).rows
  expect(news).toMatchObject({ style: '4', time: '1777', avatar: '', photo: '/a_RESIZE.jpg', document: '', state: 'n' })

  const whole =
    '7<_>2 mai<_>Union<_>Salma<_>syndicatsD<_>34<_>05<_><_>Garde<_>Le%20planning<_>4<_>e<_>8<_>1<_>/a.jpg@vide@/c.jpg<_>vide<_>'
  const { announcement } = decodeResponse(fetchOwnAnnouncementRequest, ['on', '1174', whole], {})
  expect(announcement).toMatchObject({
    author: 'Salma',
    views: 34,
    description: 'Le planning',
    state: 'e',
    ownerAccount: '8',
    ownerUser: '1',
    photos: ['/a.jpg', '', '/c.jpg', ''],
    documents: ['', '', '', ''],
  })
  const written = encodeResponse(fetchOwnAnnouncementRequest, '1174', { announcement })
  expect(decodeResponse(fetchOwnAnnouncementRequest, written.split('<@>'), {})).toEqual({ code: '1174', announcement })
})

test('reads and writes whether the account is a member of a union', () => {
  const rows = (codes: string[]) => codes.map(code => `1<_>8<_>Union<_>/a.jpg<_>34<_>${code}`).join('<__>')
  const readUnions = (codes: string[]) => decodeResponse(listUnionsRequest, ['on', '1174', rows(codes)], {}).unions
  const unions = readUnions(['0', '1', '2'])
  expect(unions[0]).toMatchObject({ id: '1', account: '8', name: 'Union', icon: '/a.jpg', members: '34' })
  expect(encodeResponse(listUnionsRequest, '1174', { unions })).toBe(`on<@>1174<@>${rows(['0', '1', '2'])}`)
  expect(readUnions(['', '1', '3']).map(({ membership }) => membership)).toEqual(['notMember', 'requested', 'member'])
})

test('encodes requests for a union’s announcements and members in the format that the servers expect', () => {
  const { addPhoto: photo, ...actions } = announcementRequests
  expect(Object.values(actions).map(({ name }) => name.split('_myarticle_')[1])).toEqual(['addFin', 'Modifier', 'Dell'])
  expect(`${photo.name} ${encodeRequestValues(photo, { id: '7', name: 'b.jpg', base: '/upload', slot: '2' })}`).toBe(
    'Apps_Syndicats__ALL=SYNDICATS_Anonncelist_myarticle_addFotoup 7<@>b.jpg<@>/upload<@>2',
  )
  expect(encodeRequestValues(searchUnionMembersRequest, { text: ' a<@>b' })).toBe(' a< @>b')
  expect(['dentiste', 'orthodontiste', 'fournisseur', 'constructor'].map(tradeUnionKindForAccount)).toEqual([
    'syndicatsL',
    'syndicatsD',
    undefined,
    undefined,
  ])
})
