import { expect, test } from 'vitest'
import { formatDateWithWeekday, nextAppointmentSlot } from './time'

test('formats a date with the number of its weekday, as the appointment service expects', () => {
  expect(formatDateWithWeekday(new Date(2025, 0, 5, 23, 59))).toBe('2025-1-5@0')
  expect(formatDateWithWeekday(new Date(2025, 2, 4))).toBe('2025-3-4@2')
})

test('finds the next appointment slot after the current time', () => {
  const slots = ['9:00', '09:30', '11:30', '14:00'].map(time => ({ time }))
  const nextTimeAt = (hours: number, minutes: number) =>
    nextAppointmentSlot(slots, new Date(2025, 2, 4, hours, minutes))?.time
  expect([nextTimeAt(7, 0), nextTimeAt(9, 0), nextTimeAt(9, 29), nextTimeAt(12, 15), nextTimeAt(14, 0)]).toEqual([
    '9:00',
    '09:30',
    '09:30',
    '14:00',
    undefined,
  ])
})
