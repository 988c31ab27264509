// Cleans up typed text before it is displayed or sent.

/** Keeps the letters and numbers of every script, white space and common punctuation. Removes "<", "|" and emoji, for example. */
export const cleanText = (text: string): string =>
  text.replaceAll("'", '’').replace(/[^\p{L}\p{M}\p{N}\s\u0600-\u06FF.,;:!?’\-–/()+×*%&°€@_]/gu, '')

export const readCleanText = (fieldId: string): string => {
  const field = document.getElementById(fieldId) as HTMLInputElement | HTMLTextAreaElement | null
  return cleanText(field?.value ?? '')
}

export const replaceQuotes = (text: string): string => text.replace(/['"|]/g, '’')
export const replaceQuotesAndAt = (text: string): string => replaceQuotes(text).replaceAll('@', '’')

export const validateEmail = (text: string): boolean => /\S+@\S+\.\S+/.test(text)

// Exported under the names that the platform's documentation uses.
export { readCleanText as filter_txt1, replaceQuotes as filter_txt2, replaceQuotesAndAt as filter_txt3 }
