// A new PIN is hidden while it is typed, and nobody can look it up later: so it is asked for twice.
import { localized } from './langjs'

export const pinMismatchText = () =>
  localized({
    fr: 'Les deux nouveaux codes ne sont pas identiques.',
    ar: 'الرمزان الجديدان غير متطابقين.',
    en: 'The two new passwords are not the same.',
  })
