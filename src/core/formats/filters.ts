// Cleans up typed text before it is displayed or sent.

/**
 * A star between numbers, as in "2*250", "2 * 250" or "2 mg*250". The first number can have a unit of up to three
 * letters. The star has a space on both sides or on neither.
 */
const multiplicationStar = /(?<=\p{Nd} ?\p{L}{0,3}( ?))\*(?=\1\p{Nd})/gu

/**
 * The servers accept letters and numbers of every script, white space, common punctuation, all Arabic characters
 * (\u0600 to \u06FF) and the characters of e-mail addresses.
 */
const rejectedCharacters = /[^\p{L}\p{M}\p{N}\s\u0600-\u06FF.,:!?’\-/()+%&°€@_*]/gu

/** Invisible characters of some emoji. `rejectedCharacters` doesn't match them, because they belong to \p{M}. */
const emojiVariants = /[\uFE00-\uFE0F]/g

/** Also matches after a digit at the end of the text, where the user may go on typing digits. */
const marksBetweenNumbers = /(?<=\p{Nd})\|+(?=\p{Nd}|$)/gu

/** Puts a space between numbers: "15;20" becomes "15 20". */
const removeRejectedCharacters = (text: string) =>
  text
    // First mark each rejected character with "|", which the servers also reject if the user has typed it.
    .replace(rejectedCharacters, '|')
    .replace(emojiVariants, '|')
    .replace(marksBetweenNumbers, ' ')
    .replaceAll('|', '')

/** Writes "2*250" and "2×250" as "2x250", because some servers remove stars, which would turn "2*250" into 2250. */
const replaceMultiplicationSigns = (text: string) => text.replace(multiplicationStar, 'x').replaceAll('×', 'x')

/** Replaces or removes all characters that the servers don't accept. */
export const cleanText = (text: string): string =>
  removeRejectedCharacters(replaceMultiplicationSigns(text.replaceAll("'", '’').replace(/[–—]/g, '-')))

export const readCleanText = (fieldId: string): string => {
  const field = document.getElementById(fieldId) as HTMLInputElement | HTMLTextAreaElement | null
  return cleanText(field?.value ?? '')
}

export const replaceQuotes = (text: string): string => text.replace(/['"|]/g, '’')
export const replaceQuotesAndAt = (text: string): string => replaceQuotes(text).replaceAll('@', '’')

export const validateEmail = (text: string): boolean => /\S+@\S+\.\S+/.test(text)

// Exported under the names that the platform's documentation uses.
export { readCleanText as filter_txt1, replaceQuotes as filter_txt2, replaceQuotesAndAt as filter_txt3 }
