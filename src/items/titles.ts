// What things for sale and their sections may be called. Blanks at its ends are no part of a name.
import { ownWords } from '../core/langjs'

const tooShort = {
  fr: 'Nécessaire\u00a0: quatre caractères au moins.',
  ar: 'مطلوب: أربعة أحرف على الأقل.',
  en: 'Needed: four characters at least.',
}

/** Enough to try: nobody knows yet when it is fully typed. */
export const isBegun = (title: string) => title.trim().length >= 3

/** What is wrong with it, in words. */
export const titleError = (title: string) => (title.trim().length > 3 ? '' : ownWords(tooShort))
