// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { readCleanText, replaceQuotes, replaceQuotesAndAt, validateEmail } from './filters'

const fieldWith = (value: string) => {
  document.body.innerHTML = '<input id="field">'
  ;(document.getElementById('field') as HTMLInputElement).value = value
  return 'field'
}

test.each([
  ["Prothèse d'essai 1.5 mm", 'Prothèse d’essai 1.5 mm'],
  [
    'Œuvre, ça va ? Oui : 12 € / (20 %) + 3° & plus - voilà !',
    'Œuvre, ça va ? Oui : 12 € / (20 %) + 3° & plus - voilà !',
  ],
  ['e\u0301te\u0301 مُرَكَّب، ٣ أسنان؟', 'e\u0301te\u0301 مُرَكَّب، ٣ أسنان؟'],
  ['CV à rh_labo@gmail.com', 'CV à rh_labo@gmail.com'],
  ['<b>"a|b"</b>; <_> <@> \\ {x} `$`', 'bab/b; _ @  x '],
  ['ok 👍🏽', 'ok '],
  ['2*250 ml, 2 × 50; 1,2 mm – 5 pièces', '2*250 ml, 2 × 50; 1,2 mm – 5 pièces'],
])('changes the typed text "%s" to "%s"', (value, cleaned) => {
  expect(readCleanText(fieldWith(value))).toBe(cleaned)
})

test('replaces quotes and "|" in typed text with apostrophes, and in some fields also "@"', () => {
  expect(replaceQuotes(`l'or "18" | a@b`)).toBe('l’or ’18’ ’ a@b')
  expect(replaceQuotesAndAt('a@b')).toBe('a’b')
})

test('finds an e-mail address within a longer text', () => {
  expect(['a@b.c', 'to a@b.c now', 'a@b', 'a @b.c'].map(validateEmail)).toEqual([true, true, false, false])
})
