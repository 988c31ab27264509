// Cleans up typed texts before they are displayed or sent.
const fieldValue = (id: string) =>
  (document.getElementById(id) as HTMLInputElement | HTMLTextAreaElement | null)?.value ?? ''

/**
 * Returns the text of a field without the characters that the servers don't accept. Letters of every script, numbers,
 * white space and usual punctuation stay, and so do the characters of e-mail addresses.
 */
const readCleanText = (fieldId: string): string =>
  fieldValue(fieldId)
    .replaceAll("'", '’')
    .replace(/[–—]/g, '-')
    // Some servers drop stars, so "2*250" would become 2250. Write it as "2x250".
    .replace(/×|(?<=\p{Nd} ?\p{L}{0,3}( ?))\*(?=\1\p{Nd})/gu, 'x')
    // Replace each character that the servers don't accept by "|".
    .replace(/[^\p{L}\p{M}\p{N}\s\u0600-\u06FF.,:!?’\-/()+%&°€@_*]|[\uFE00-\uFE0F]/gu, '|')
    // After a number, replace "|" by a space if another number follows, or may still be typed. Otherwise, "15;20" would
    // become 1520.
    .replace(/(?<=\p{Nd})\|+(?=\p{Nd}|$)/gu, ' ')
    .replaceAll('|', '')

const replaceQuotes = (text: string): string => text.replace(/['"|]/g, '’')
const replaceQuotesAndAt = (text: string): string => replaceQuotes(text).replaceAll('@', '’')

export const validateEmail = (text: string): boolean => /\S+@\S+\.\S+/.test(text)

// The names in the platform's documents.
export { readCleanText as filter_txt1, replaceQuotes as filter_txt2, replaceQuotesAndAt as filter_txt3 }
