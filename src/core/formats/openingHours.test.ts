// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { hoursWarning } from './openingHours'

test.each([
  ['9:00', '12:00', false],
  ['14:00', '09:00', true],
  ['08:00', '08:00', true],
  ['14:00', '00:00', false],
  ['14:00', '--:--', false],
  ['--:--', '08:00', false],
])('with opening hours from %s to %s, shows a warning: %s', (from, to, isWarned) =>
  expect(hoursWarning({ from, to }) !== '').toBe(isWarned),
)
