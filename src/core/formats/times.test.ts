import { expect, test } from 'vitest'
import { Get__hours_minutes_seconds } from './times'

test('formats dates and times as the servers expect', () => {
  expect(Get__hours_minutes_seconds(new Date(2024, 2, 5, 9, 7, 2))).toBe('05/03/2024  9:07:02')
})
