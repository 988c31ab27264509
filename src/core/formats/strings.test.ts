import { expect, test } from 'vitest'
import { extractDigits } from './strings'

test.each([
  ['12a3', '123'],
  ['abc', ''],
  ['٠٦ ١٢-۳۴', '061234'],
])('extracts the digits of "%s" as "%s"', (text, digits) => expect(extractDigits(text)).toBe(digits))
