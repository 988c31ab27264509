import { expect, test } from 'vitest'
import { formatDateWithWeekday, hasBegun } from './time'

test('formats a date with the number of its weekday, as the appointment service expects', () => {
  expect(formatDateWithWeekday(new Date(2025, 0, 5, 23, 59))).toBe('2025-1-5@0')
  expect(formatDateWithWeekday(new Date(2025, 2, 4))).toBe('2025-3-4@2')
})

test.each([
  ['9:00', '08:59', false],
  ['9:00', '09:00', true],
  ['09:30', '09:29', false],
  ['14:00', '9:05', false],
])('says whether the slot at %s has begun at %s: %s', (time, now, expected) => {
  expect(hasBegun({ time }, new Date(`2025-03-04T${now.padStart(5, '0')}`))).toBe(expected)
})
