// What people and their accounts may be called. A blank can fill up a short name, but is none itself.
import { nothing } from 'lit-html'
import { ownWords } from '../core/langjs'
import { notice } from '../core/ui'

const tooShort = {
  fr: 'Un nom compte au moins trois caractères. S’il est plus court, ajoutez des espaces.',
  ar: 'يتكون الاسم من ثلاثة أحرف على الأقل. إذا كان أقصر فأضف فراغات.',
  en: 'A name has at least three characters. If yours is shorter, add spaces.',
}

export const isName = (typed: string) => typed.length >= 3 && typed.trim() !== ''

/** Says why it doesn't go on, once all of them are begun. */
export const shortNames = (names: string[]) =>
  names.every(Boolean) && !names.every(isName) ? notice(ownWords(tooShort), 'orange') : nothing
