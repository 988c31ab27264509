// Converts the texts of users and servers to HTML.
import { html } from 'lit-html'
import { toLatinDigits } from '../formats/strings'

/** Matches a phone number in its usual format, but not a time or price that follows it. */
const phoneNumber = /(?:\+\d{3}\s?|0)[1-9](?:[\s.-]?\d\d){4}(?=\s)/

// Matches any word in Latin letters or digits, such as a link, an amount or a code. Spaces may separate groups of
// digits, as in "12 345".
const wordCharacter = /[^\s()\p{Lo}]/u // anything but spaces, brackets and Arabic letters
const dialPrefix = /\(\+?\d{1,5}\)\s?(?=\d)/ // "(+212) 5", "(0)6"
const groupSpace = /(?<=[\d°])\s(?=[(\d])/ // "MA64 0117", "N° 12 345"
const anyWord = `(?=\\(?\\+?\\w)(?:${wordCharacter.source}|${dialPrefix.source}|${groupSpace.source})*\\w`

/** Matches the phone numbers and words in a text, except Arabic words. */
const numbersAndWords = new RegExp(`${phoneNumber.source}|${anyWord}`, 'gu')

/**
 * Matches phone numbers, codes, long amounts and dates, because an Arabic text would reverse their groups of digits.
 * Also matches e-mail addresses that begin with a digit. Doesn't match ranges such as "8-12", because Arabic reads them
 * from right to left.
 */
const reversedInArabic = /(\+|\b0)([^\w/:]{0,2}\d){8}|\d(\s?\d){7}|\d-\d+-\d|\b\d{1,3}(\s\d{3})+(?!\d)|^\d.*@/

/** Finds the numbers and e-mail addresses that browsers would display in the wrong order in an Arabic text. */
const findReversedNumbers = (text: string) =>
  // Convert Arabic digits to Latin ones, so that the patterns match them. Their positions stay the same.
  [...toLatinDigits(text).matchAll(numbersAndWords)].filter(([number]) => reversedInArabic.test(number))

/**
 * Marks phone numbers, dates and similar numbers in a text as left-to-right. In Arabic texts, browsers would otherwise
 * show "06 12 34 56 78" as "78 56 34 12 06".
 */
export const markNumbersAsLtr = (text: string): unknown[] => {
  const parts: unknown[] = []
  let position = 0
  for (const match of findReversedNumbers(text)) {
    const start = match.index
    const end = start + match[0].length
    parts.push(text.slice(position, start), html`<bdo dir="ltr">${text.slice(start, end)}</bdo>`)
    position = end
  }
  return [...parts, text.slice(position)]
}

/** Converts a text with line breaks or `<br>`. */
export const lineBreaksToHtml = (text: string): unknown[] =>
  text
    // French puts a space before a colon, for example. Keep lines from beginning with the colon.
    .replace(/ ([:;!?»])/g, '\u00a0$1')
    .split(/\r?\n|<br\s*\/?>/i)
    .map(line => markNumbersAsLtr(line.trim()))
    .map((line, index) => (index === 0 ? line : html`<br>${line}`))
