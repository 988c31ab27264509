// Checks the names of users and accounts.
import { localized } from '../core/langjs'

const tooShort = {
  fr: 'Trois caractères au moins. Si le nom est plus court, ajoutez des espaces.',
  ar: 'ثلاثة أحرف على الأقل. إذا كان الاسم أقصر فأضف مسافات.',
  en: 'At least three characters. If the name is shorter, add spaces.',
}

/** Spaces count, so that users can lengthen a short name. */
export const isValidName = (name: string): boolean => name.length >= 3 && name.trim() !== ''

/** Returns '' if the name is valid, or while any of the name fields is empty. */
export const nameError = (name: string, namesToFillFirst: string[] = []): string => {
  const hasBegunAll = [name, ...namesToFillFirst].every(Boolean)
  return hasBegunAll && !isValidName(name) ? localized(tooShort) : ''
}
