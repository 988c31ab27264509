// The names of users and accounts.
import { localized } from '../core/langjs'

const tooShort = {
  fr: 'Un nom compte au moins trois caractères. S’il est plus court, ajoutez des espaces.',
  ar: 'يتكون الاسم من ثلاثة أحرف على الأقل. إذا كان أقصر فأضف فراغات.',
  en: 'A name has at least three characters. If yours is shorter, add spaces.',
}

/** The platform requires three characters. Spaces count, so that short names can be filled up. */
export const isValidName = (name: string) => name.length >= 3 && name.trim() !== ''

/** Returns why a name isn't valid, or ''. Says nothing until the user has begun to type all the names of the form. */
export const nameError = (name: string, allNames = [name]) => {
  const hasBegunAll = [name, ...allNames].every(Boolean)
  return hasBegunAll && !isValidName(name) ? localized(tooShort) : ''
}
