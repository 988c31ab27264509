// What people and their accounts may be called. A blank can fill up a short name, but is none itself.
import { localized } from '../core/langjs'

const tooShort = {
  fr: 'Trois caractères au moins. Si le nom est plus court, ajoutez des espaces.',
  ar: 'ثلاثة أحرف على الأقل. إذا كان الاسم أقصر فأضف مسافات.',
  en: 'At least three characters. If the name is shorter, add spaces.',
}

export const isName = (typed: string) => typed.length >= 3 && typed.trim() !== ''

/** Why it doesn't go on, once all of them are begun. */
export const nameError = (name: string, all = [name]) =>
  [name, ...all].every(Boolean) && !isName(name) ? localized(tooShort) : ''
