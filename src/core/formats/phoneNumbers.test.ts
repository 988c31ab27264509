// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { persistent } from '../storage/stores'
import { isCompleteNumber, removeOwnDialCode, toInternationalNumber, toNationalNumber } from './phoneNumbers'

const morocco = 'Maroc,+212,10,0612345678'
const tunisia = 'Tunisie,+216,8,20123456'

test.each([
  // The country, the typed number, the national number, the international number
  [morocco, '06 61.22-33 44', '0661223344', '+212661223344'],
  [morocco, '+212 661 00 00 01', '0661000001', '+212661000001'],
  [morocco, '+212 (0)661 00 00 01', '0661000001', '+212661000001'],
  [morocco, '00212661000001', '0661000001', '+212661000001'],
  [morocco, '212661000001', '0661000001', '+212661000001'],
  [morocco, '661000001', '661000001', '+212661000001'],
  [morocco, '٠٦٦١٠٠٠٠٠١', '0661000001', '+212661000001'],
  [morocco, '+33 6 12 34 56 78', '+33612345678', '+33612345678'],
  [morocco, '+33 (0)6 12 34 56 78', '+33612345678', '+33612345678'],
  [tunisia, '00212 (0)661-000001', '+212661000001', '+212661000001'],
  [morocco, '06610000019', '0661000001', '+212661000001'],
  [morocco, '', '', ''],
  ['Maroc,212,10,0612345678', '0661000001', '0661000001', '+212661000001'],
  [tunisia, '+216 20 123 456', '20123456', '+21620123456'],
  [tunisia, '20 123 456', '20123456', '+21620123456'],
  [tunisia, '21612345', '21612345', '+21621612345'],
  ['Maroc', '0661000001', '0661000001', '0661000001'],
])(
  'in the country "%s", converts "%s" to the national number "%s" and the international number "%s"',
  (country, typed, national, international) => {
    persistent.country = country
    expect([toNationalNumber(typed), toInternationalNumber(typed)]).toEqual([national, international])
  },
)

test('removes the dial code of the user’s country, but not those of other countries', () => {
  persistent.country = tunisia
  const typed = ['05 22 00 00 01', '+216 20 123 456', '+212 522 00 00 01', '00216 20 123 456']
  expect(typed.map(number => removeOwnDialCode(number))).toEqual([
    '0522000001',
    '20123456',
    '+212522000001',
    '20123456',
  ])
})

test.each(['+212 661000001', '+212 (0)661000001', '00212661000001', '002120661000001', '212661000001'])(
  'turns "%s" into a complete national number only when the last digit is typed',
  typed => {
    persistent.country = morocco
    let shown = ''
    for (const character of typed) {
      expect(isCompleteNumber(shown)).toBe(false)
      shown = toNationalNumber(shown + character)
    }
    expect([shown, isCompleteNumber(shown)]).toEqual(['0661000001', true])
  },
)

test('doesn’t treat a foreign phone number as complete, even if it is as long as a national number', () => {
  persistent.country = morocco
  expect(['06610000', '0661000001', '+336123456', '+212'].map(isCompleteNumber)).toEqual([false, true, false, false])
  persistent.country = tunisia
  expect(['20123456', '21612345'].map(isCompleteNumber)).toEqual([true, true])
})
