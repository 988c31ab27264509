import { expect, test } from 'vitest'
import { nextSlot, serverDay } from './time'

test('the day is that of the phone, Sunday being 0', () => {
  expect(serverDay(new Date(2025, 0, 5, 23, 59))).toBe('2025-1-5@0')
  expect(serverDay(new Date(2025, 2, 4))).toBe('2025-3-4@2')
})

test('the present stands before the first slot that has not begun', () => {
  const slots = ['9:00', '09:30', '11:30', '14:00'].map(time => ({ time }))
  const at = (hours: number, minutes: number) => nextSlot(slots, new Date(2025, 2, 4, hours, minutes))?.time
  expect([at(7, 0), at(9, 0), at(9, 29), at(12, 15), at(14, 0)]).toEqual(['9:00', '09:30', '09:30', '14:00', undefined])
})
