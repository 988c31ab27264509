import { expect, test } from 'vitest'
import { changeLaboratoryHoursRequest, dayOff, fetchOwnLaboratoryHoursRequest } from './laboratories'
import { decodeResponse, encodeRequestValues } from './verbEncoding'

const off = '00:00-00:00@00:00-00:00'
const monday = { morning: { from: '08:30', to: '12:00' }, evening: { from: '14:30', to: '18:00' } }
const week = [dayOff, monday, dayOff, dayOff, dayOff, dayOff, dayOff]

test('encodes and parses a laboratory’s working hours', () => {
  const sent = encodeRequestValues(changeLaboratoryHoursRequest, { week })
  expect(sent).toBe([off, '08:30-12:00@14:30-18:00', off, off, off, off, off, ''].join('<_>'))

  // Responses separate the days by another text than requests.
  const read = (text: string) => decodeResponse(fetchOwnLaboratoryHoursRequest, ['on', '1174', text], {}).week
  const days = [off, '08:30-12:00@14:30-18:00', off, off, off, off, off]
  expect(read(['9', 'laboratoire_dentaire', ...days].join('<__>'))).toEqual(week)
  // Missing days and times are days off.
  expect(read(`9<__>laboratoire_dentaire<__><__>08:30-12:00@14:30-18:00<__>${off}`)).toEqual(week)
  expect(['vide', '', 'AUTOCRIATION'].map(read)).toEqual([undefined, undefined, 'making'])
})
