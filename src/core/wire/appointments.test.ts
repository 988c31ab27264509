import { expect, test } from 'vitest'
import { fetchDayAgendaRequest, linkAppointmentAccountRequest } from './appointments'
import { practiceProfileCodec, practiceProfileRequests } from './practiceProfile'
import { decodeResponse, encodeRequestValues } from './verbEncoding'

const session = { token: 't', language: 'fr', installCode: 'i' }

test('encodes the request that links a practice to an appointment account', () => {
  const choose = (...[serviceAccountId = '', name = '', kind = '', city = '', more]: string[]) =>
    encodeRequestValues(
      linkAppointmentAccountRequest,
      { practiceId: '2', serviceAccountId, name, kind, city, more },
      session,
    )
  expect(choose('new', 'Clinique du Parc', 'dentiste', '1')).toBe('t<@>2<@>new<@>Clinique du Parc<@>dentiste<@>1')
  // An existing account needs one more field than a new one.
  expect(choose('7', 'vide', 'vide', 'vide', 'vide')).toBe('t<@>2<@>7<@>vide<@>vide<@>vide<@>vide')
})

test('parses the free, booked and unconfirmed appointment times of a day', () => {
  const day = decodeResponse(fetchDayAgendaRequest, ['on', '1174'], {
    counttotal: '1',
    s_period: 'off',
    s_list: '',
    m_period: 'Après-midi',
    m_list: '14:00,free<_>14:30,0@y<_>15:00,0@w<_>broken',
    Ly_list: '5@Omar@0661@Contrôle',
    Lw_list: '6@Nadia@0662@Carie',
  })
  expect(day).toMatchObject({ morningHeading: undefined, morningSlots: [], afternoonHeading: 'Après-midi' })
  expect(day.afternoonSlots).toEqual([
    { time: '14:00' },
    { time: '14:30', booking: { index: 0, isConfirmed: true } },
    { time: '15:00', booking: { index: 0, isConfirmed: false } },
    { time: 'broken' },
  ])
  expect(day.waitingBookings).toEqual([{ id: '6', name: 'Nadia', phone: '0662', reason: 'Carie' }])
})

test('parses and encodes the public profile of a practice', () => {
  const hours = '09:00-12:00,off@off,off@off,off@off,off@off,off@off,off@off,off'
  const stored = `Rue 1<_>${hours}<_>x<_>2005<_>Implants@Soins<_><_>Bonjour<_>05<_>06<_><_><_>ar,fr<_><_><_><_>`
  const profile = practiceProfileCodec.read(stored)
  expect(profile).toMatchObject({ year: '2005', care: ['Implants', 'Soins'], diplomas: [], languages: ['ar', 'fr'] })
  expect(profile.hours[0]).toEqual({ morning: { from: '09:00', to: '12:00' }, afternoon: undefined })
  expect(practiceProfileCodec.write(profile)).toBe(stored)
  expect(practiceProfileCodec.read(stored.replace('ar,fr', 'fr, ar,'))).toEqual(profile)

  // Separators in the items of a list are escaped.
  const care = ['a@b', 'c<_>d']
  expect(encodeRequestValues(practiceProfileRequests.Soinsactions, { account: '1', care }, session)).toBe(
    't<@>1<@>a’b@c< _>d',
  )
  expect(encodeRequestValues(practiceProfileRequests.Soinsactions, { account: '1', care: [] }, session)).toBe(
    't<@>1<@>',
  )
})
