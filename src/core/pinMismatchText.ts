import { localized } from './langjs'

/**
 * Returns the error message for a repeated PIN that differs from the first one. Users type a new PIN twice, because
 * they can't see what they type.
 */
export const pinMismatchText = (): string =>
  localized({
    fr: 'Les deux nouveaux codes ne sont pas identiques.',
    ar: 'الرمزان الجديدان غير متطابقين.',
    en: 'The two new passwords are not the same.',
  })
