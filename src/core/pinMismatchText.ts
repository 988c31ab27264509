import { localized } from './langjs'

/**
 * Returns the error message for users who have typed two different PINs. A new PIN has to be typed twice, because users
 * can't see what they type.
 */
export const pinMismatchText = (): string =>
  localized({
    fr: 'Les deux nouveaux codes ne sont pas identiques.',
    ar: 'الرمزان الجديدان غير متطابقين.',
    en: 'The two new passwords are not the same.',
  })
