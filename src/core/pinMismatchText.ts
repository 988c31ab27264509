import { localized } from './langjs'

/** For forms in which the user types a new PIN twice, because it's hidden while they type. */
export const pinMismatchText = () =>
  localized({
    fr: 'Les deux nouveaux codes ne sont pas identiques.',
    ar: 'الرمزان الجديدان غير متطابقين.',
    en: 'The two new passwords are not the same.',
  })
