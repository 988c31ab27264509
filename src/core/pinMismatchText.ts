import { localized } from './langjs'

/** A new PIN has to be typed twice, because users can't see what they type. */
export const pinMismatchText = (): string =>
  localized({
    fr: 'Les deux nouveaux codes ne sont pas identiques.',
    ar: 'الرمزان الجديدان غير متطابقين.',
    en: 'The two new passwords are not the same.',
  })
