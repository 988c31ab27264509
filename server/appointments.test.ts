import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { fetchDayAgendaRequest } from '../src/core/wire/appointments'
import { request } from '../tests/request'
import { createPlatform } from './platform'
import { sampleWorld } from './world'

test.each([
  { time: '13:00', hours: { morning: { from: '9:00', to: '14:00' }, afternoon: undefined } },
  { time: '12:00', hours: { morning: undefined, afternoon: { from: '12:00', to: '18:00' } } },
])('lists a booking at $time only once, whichever half of the day contains it', ({ time, hours }) => {
  const platform = createPlatform(sampleWorld(), JSON.parse(readFileSync('release.json', 'utf8')))
  const { users, appointments } = platform.world
  users[0]!.sessions = [{ token: 'practice', device: 'd', link: '401', heard: 0 }]
  const account = appointments.accounts[0]!
  account.information.hours[1] = hours
  appointments.bookings = [{ ...appointments.bookings[0]!, day: '2026-3-2', time }]

  const values = { account: account.id, day: '2026-3-2@1', language: 'fr' }
  const { s_list, m_list } = request(platform, fetchDayAgendaRequest, values, 'practice')
  expect([...s_list, ...m_list].filter(({ booking }) => booking)).toHaveLength(1)
})
