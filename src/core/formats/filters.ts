// Cleans up typed texts before they are displayed or sent.
const fieldValue = (id: string) =>
  (document.getElementById(id) as HTMLInputElement | HTMLTextAreaElement | null)?.value ?? ''

/**
 * Matches a star that multiplies two numbers, as in "2*250", "2 * 250" or "2 mg*250": the first number can have a unit of
 * up to three letters. The star has a space on both sides, or on neither.
 */
const multiplicationStar = /(?<=\p{Nd} ?\p{L}{0,3}( ?))\*(?=\1\p{Nd})/gu

/**
 * Matches the characters that the servers don't accept. They accept letters of every script, numbers, white space,
 * usual punctuation (in Arabic between \u0600 and \u06FF) and the characters of e-mail addresses.
 */
const rejectedCharacters = /[^\p{L}\p{M}\p{N}\s\u0600-\u06FF.,:!?’\-/()+%&°€@_*]/gu

/** Matches invisible characters in some emoji. `rejectedCharacters` doesn't match them, because \p{M} contains them. */
const emojiVariants = /[\uFE00-\uFE0F]/g

/** Replaces each character that the servers don't accept by "|", which they don't accept either. */
const markRejectedCharacters = (text: string) => text.replace(rejectedCharacters, '|').replace(emojiVariants, '|')

/** Matches "|" between two numbers, and after a number at the end of the text, where another number may follow. */
const marksBetweenNumbers = /(?<=\p{Nd})\|+(?=\p{Nd}|$)/gu

/** Removes the characters that the servers don't accept. "15;20" becomes "15 20", not "1520". */
const removeRejectedCharacters = (text: string) =>
  markRejectedCharacters(text).replace(marksBetweenNumbers, ' ').replaceAll('|', '')

/** Writes "2*250" and "2×250" as "2x250". Some servers drop stars, so "2*250" would become 2250. */
const replaceMultiplicationSigns = (text: string) => text.replace(multiplicationStar, 'x').replaceAll('×', 'x')

/** Returns the text of a field as the servers accept it. */
const readCleanText = (fieldId: string): string => {
  const text = fieldValue(fieldId).replaceAll("'", '’').replace(/[–—]/g, '-')
  return removeRejectedCharacters(replaceMultiplicationSigns(text))
}

const replaceQuotes = (text: string): string => text.replace(/['"|]/g, '’')
const replaceQuotesAndAt = (text: string): string => replaceQuotes(text).replaceAll('@', '’')

export const validateEmail = (text: string): boolean => /\S+@\S+\.\S+/.test(text)

// The platform's documents call these functions by the names after `as`.
export { readCleanText as filter_txt1, replaceQuotes as filter_txt2, replaceQuotesAndAt as filter_txt3 }
