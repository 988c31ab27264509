// What a person types is cleaned before it is shown back or sent.
const field = (id: string) =>
  (document.getElementById(id) as HTMLInputElement | HTMLTextAreaElement | null)?.value ?? ''

/**
 * Letters of every script with their accents, numbers, white space, everyday punctuation and what addresses are made of.
 * Servers rely on the rest being dropped. No number grows by it, nor on a server that drops stars: "2*250" is 2x250, and
 * "15;" leaves room for the next one.
 */
export const filter_txt1 = (id: string) =>
  field(id)
    .replaceAll("'", '’')
    .replace(/[–—]/g, '-')
    .replace(/×|(?<=\p{Nd} ?\p{L}{0,3}( ?))\*(?=\1\p{Nd})/gu, 'x')
    .replace(/[^\p{L}\p{M}\p{N}\s\u0600-\u06FF.,:!?’\-/()+%&°€@_*]|[\uFE00-\uFE0F]/gu, '|')
    .replace(/(?<=\p{Nd})\|+(?=\p{Nd}|$)/gu, ' ')
    .replaceAll('|', '')

export const filter_txt2 = (text: string) => text.replace(/['"|]/g, '’')
export const filter_txt3 = (text: string) => filter_txt2(text).replaceAll('@', '’')

export const validateEmail = (text: string) => /\S+@\S+\.\S+/.test(text)
