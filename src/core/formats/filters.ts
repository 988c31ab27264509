// Cleans up typed texts before they are displayed or sent.
const fieldValue = (id: string) =>
  (document.getElementById(id) as HTMLInputElement | HTMLTextAreaElement | null)?.value ?? ''

/**
 * Returns the text of a field without the characters that the servers don't accept. Keeps letters and accents of every
 * script, numbers, white space, everyday punctuation, and what e-mail addresses consist of.
 */
export const filter_txt1 = (fieldId: string) =>
  fieldValue(fieldId)
    .replaceAll("'", '’')
    .replace(/[–—]/g, '-')
    // Some servers drop stars, so "2*250" would become 2250. Write it as "2x250".
    .replace(/×|(?<=\p{Nd} ?\p{L}{0,3}( ?))\*(?=\1\p{Nd})/gu, 'x')
    // Mark all other characters, then remove the marks. After a number, leave a space, so that "15;20" doesn't become 1520.
    .replace(/[^\p{L}\p{M}\p{N}\s\u0600-\u06FF.,:!?’\-/()+%&°€@_*]|[\uFE00-\uFE0F]/gu, '|')
    .replace(/(?<=\p{Nd})\|+(?=\p{Nd}|$)/gu, ' ')
    .replaceAll('|', '')

export const filter_txt2 = (text: string) => text.replace(/['"|]/g, '’')
export const filter_txt3 = (text: string) => filter_txt2(text).replaceAll('@', '’')

export const validateEmail = (text: string) => /\S+@\S+\.\S+/.test(text)
