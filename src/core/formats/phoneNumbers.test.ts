// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { persistent } from '../storage/stores'
import {
  isCompleteNumber,
  isForeignNumber,
  removeDialCode,
  toInternationalNumber,
  toNationalNumber,
  tooShortHint,
} from './phoneNumbers'

const morocco = 'Maroc,+212,10,0612345678'
const tunisia = 'Tunisie,+216,8,20123456'

test.each([
  // The country, what was typed, as it is dialled there, as the whole world dials it.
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
])('in %s "%s" is %s, and %s abroad', (country, typed, atHome, abroad) => {
  persistent.country = country
  expect([toNationalNumber(typed), toInternationalNumber(typed)]).toEqual([atHome, abroad])
})

test('where numbers of any country stand, the own dial code goes and no length cuts', () => {
  persistent.country = tunisia
  const typed = ['05 22 00 00 01', '+216 20 123 456', '+212 522 00 00 01', '00216 20 123 456']
  expect(typed.map(number => removeDialCode(number))).toEqual(['0522000001', '20123456', '+212522000001', '20123456'])
})

test.each(['+212 661000001', '+212 (0)661000001', '00212661000001', '002120661000001', '212661000001'])(
  '"%s" can be typed letter by letter, and is whole at its end',
  typed => {
    persistent.country = morocco
    let shown = ''
    for (const key of typed) {
      expect(isCompleteNumber(shown)).toBe(false)
      shown = toNationalNumber(shown + key)
    }
    expect([shown, isCompleteNumber(shown)]).toEqual(['0661000001', true])
  },
)

test('the nought in brackets goes from a number from abroad that is typed letter by letter, too', () => {
  persistent.country = morocco
  let shown = ''
  for (const key of '+33 (0)612345678') shown = removeDialCode(shown + key)
  expect(shown).toBe('+33612345678')
})

test('a number from abroad is no whole one, however long', () => {
  persistent.country = morocco
  expect(['06610000', '0661000001', '+336123456', '+212'].map(isCompleteNumber)).toEqual([false, true, false, false])
  expect(['0661000001', '+3', '+212'].map(isForeignNumber)).toEqual([false, true, false])
  persistent.country = tunisia
  expect(['20123456', '21612345'].map(isCompleteNumber)).toEqual([true, true])
})

test('a number that may lack a digit is told so while it can be corrected', () => {
  persistent.country = morocco
  const told = ['', '06610000', '0661000001', '+33612345'].map(number => tooShortHint(number) !== '')
  expect(told).toEqual([false, true, false, false])
})
