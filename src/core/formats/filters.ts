// Cleans up typed texts before they are displayed or sent.
const fieldValue = (id: string) =>
  (document.getElementById(id) as HTMLInputElement | HTMLTextAreaElement | null)?.value ?? ''

/**
 * Matches a star that multiplies two numbers, as in "2*250", "2 * 250" or "2 mg*250": the first number can have a unit of
 * up to three letters. The star has a space on both sides, or on neither.
 */
const multiplicationStar = /(?<=\p{Nd} ?\p{L}{0,3}( ?))\*(?=\1\p{Nd})/gu

/**
 * Replaces each character that the servers don't accept by "|", which they don't accept either. Letters of every script,
 * numbers, white space and usual punctuation stay, and so do the characters of e-mail addresses.
 */
const markRejectedCharacters = (text: string) =>
  text
    // The range from \u0600 allows Arabic punctuation.
    .replace(/[^\p{L}\p{M}\p{N}\s\u0600-\u06FF.,:!?’\-/()+%&°€@_*]/gu, '|')
    // Some emoji contain these invisible characters, which \p{M} has let through.
    .replace(/[\uFE00-\uFE0F]/g, '|')

/** Matches "|" between two numbers, and after a number at the end of the text, where another number may follow. */
const marksBetweenNumbers = /(?<=\p{Nd})\|+(?=\p{Nd}|$)/gu

/** Removes the characters that the servers don't accept. "15;20" becomes "15 20", not "1520". */
const removeRejectedCharacters = (text: string) =>
  markRejectedCharacters(text).replace(marksBetweenNumbers, ' ').replaceAll('|', '')

/** Returns the text of a field as the servers accept it. */
const readCleanText = (fieldId: string): string => {
  const text = fieldValue(fieldId)
    .replaceAll("'", '’')
    .replace(/[–—]/g, '-')
    // Some servers drop stars, so "2*250" would become 2250. Write it as "2x250".
    .replace(multiplicationStar, 'x')
    .replaceAll('×', 'x')
  return removeRejectedCharacters(text)
}

const replaceQuotes = (text: string): string => text.replace(/['"|]/g, '’')
const replaceQuotesAndAt = (text: string): string => replaceQuotes(text).replaceAll('@', '’')

export const validateEmail = (text: string): boolean => /\S+@\S+\.\S+/.test(text)

// The names in the platform's documents.
export { readCleanText as filter_txt1, replaceQuotes as filter_txt2, replaceQuotesAndAt as filter_txt3 }
