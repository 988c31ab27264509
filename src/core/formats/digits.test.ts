import { expect, test } from 'vitest'
import { extractDigits } from './digits'

test.each([
  ['12a3', '123'],
  ['abc', ''],
  ['٠٦ ١٢-۳۴', '061234'],
])('the digits of "%s" are %s', (value, digits) => expect(extractDigits(value)).toBe(digits))
