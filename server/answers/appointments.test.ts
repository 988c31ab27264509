import { expect, onTestFinished, test, vi } from 'vitest'
import {
  acceptWaitingAppointmentRequest,
  browserLoginCodes,
  deleteCommentRequest,
  deleteWaitingAppointmentRequest,
  fetchDayAgendaRequest,
  listWaitingAppointmentsRequest,
  signInBrowserRequest,
} from '../../src/core/wire/appointments'
import { changedCode } from '../../src/core/wire/responseCodes'
import { openSession, request, startPlatform } from '../../tests/request'
import { daysAgo } from '../dates'
import { createBrowserLoginCode } from './appointments'

test.each([
  { time: '13:00', hours: { morning: { from: '9:00', to: '14:00' }, afternoon: undefined } },
  { time: '12:00', hours: { morning: undefined, afternoon: { from: '12:00', to: '18:00' } } },
])('lists a booking at $time only once, whichever half of the day contains it', ({ time, hours }) => {
  const platform = startPlatform()
  const { appointments } = platform.world
  const account = appointments.accounts[0]!
  account.information.hours[1] = hours
  appointments.bookings = [{ ...appointments.bookings[0]!, day: '2026-3-2', time }]

  const values = { account: account.id, day: '2026-3-2@1', language: 'fr' }
  const { morningSlots, afternoonSlots } = request(
    platform,
    fetchDayAgendaRequest,
    values,
    openSession(platform, '1', '1'),
  )
  expect([...morningSlots, ...afternoonSlots].filter(({ booking }) => booking)).toHaveLength(1)
})

test('reports success again when the app repeats a request whose response was lost', () => {
  const platform = startPlatform()
  const token = openSession(platform, '1', '1')
  const code = createBrowserLoginCode(platform.world, '::1')
  const browser = { user: '1', language: 'fr', practiceId: '1', account: '71', name: 'Salma', code }
  for (const _ of ['first request', 'repetition'])
    expect([
      request(platform, signInBrowserRequest, browser, token).code,
      request(platform, deleteWaitingAppointmentRequest, { id: '4' }, token).code,
      request(platform, deleteCommentRequest, { id: '1', account: '71' }, token).code,
    ]).toEqual([browserLoginCodes.loggedIn, changedCode, changedCode])
  expect(platform.world.appointments.browsers.filter(({ id }) => id === code)).toHaveLength(1)
})

test('changes none of today’s bookings when a practice accepts or deletes one from yesterday’s list', () => {
  const platform = startPlatform()
  const token = openSession(platform, '1', '1')
  const { appointments } = platform.world
  const { id } = appointments.bookings.find(({ confirmed }) => !confirmed)!
  appointments.day = '2025-3-2'
  request(platform, listWaitingAppointmentsRequest, { account: '71', language: 'fr' }, token)
  const todaysBookings = structuredClone(appointments.bookings)
  request(platform, acceptWaitingAppointmentRequest, { id, user: 'Salma' }, token)
  request(platform, deleteWaitingAppointmentRequest, { id }, token)
  expect(appointments.bookings).toEqual(todaysBookings)
})

test('keeps an appointment that was confirmed for the next day', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const platform = startPlatform()
  const token = openSession(platform, '1', '1')
  // Tomorrow's sample data contains another booking at the same time.
  const { id, day, name } = platform.world.appointments.bookings.find(item => !item.confirmed && item.time === '09:30')!
  request(platform, acceptWaitingAppointmentRequest, { id, user: 'Salma' }, token)
  vi.setSystemTime(daysAgo(-1))
  const values = { account: '71', day: `${day}@1`, language: 'fr' }
  const { morningSlots, confirmedBookings } = request(platform, fetchDayAgendaRequest, values, token)
  const { booking } = morningSlots.find(({ time }) => time === '09:30')!
  expect(booking?.isConfirmed && confirmedBookings[booking.index]?.name).toBe(name)
})

test('offers no appointments before or after the selected day if the opening hours are out of range', () => {
  const platform = startPlatform()
  platform.world.appointments.accounts[0]!.information.hours = [
    { morning: { from: '-99999999999:00', to: '1:00' }, afternoon: { from: '22:30', to: '99999999999:00' } },
  ]
  const values = { account: '71', day: '2025-3-2@0', language: 'en' }
  const day = request(platform, fetchDayAgendaRequest, values, openSession(platform, '1', '1'))
  const times = [...day.morningSlots, ...day.afternoonSlots].map(({ time }) => time)
  expect(times).toEqual(['00:00', '00:30', '22:30', '23:00', '23:30'])
})
