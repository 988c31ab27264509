// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { formatDay } from './bookings'

test('formats a date with the number of its weekday, as the appointment service expects', () => {
  expect(formatDay(new Date(2025, 0, 5, 23, 59))).toBe('2025-1-5@0')
  expect(formatDay(new Date(2025, 2, 4))).toBe('2025-3-4@2')
})
