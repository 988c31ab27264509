// What people and their accounts may be called. A blank can fill up a short name, but is none itself.
import { localized } from '../core/langjs'

const tooShort = {
  fr: 'Un nom compte au moins trois caractères. S’il est plus court, ajoutez des espaces.',
  ar: 'يتكون الاسم من ثلاثة أحرف على الأقل. إذا كان أقصر فأضف فراغات.',
  en: 'A name has at least three characters. If yours is shorter, add spaces.',
}

export const isName = (typed: string) => typed.length >= 3 && typed.trim() !== ''

/** Why it doesn't go on, once all of them are begun. */
export const nameError = (name: string, all = [name]) =>
  [name, ...all].every(Boolean) && !isName(name) ? localized(tooShort) : ''
