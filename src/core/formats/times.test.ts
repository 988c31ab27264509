import { expect, test } from 'vitest'
import { formatSignInTime } from './times'

test('formats dates and times as the servers expect', () => {
  expect(formatSignInTime(new Date(2024, 2, 5, 9, 7, 2))).toBe('05/03/2024  9:07:02')
})
