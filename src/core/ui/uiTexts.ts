// What controls and popups say by themselves, most of it to someone who can't see them.
import { localized } from '../langjs'

const words = {
  fr: {
    back: 'Retour',
    busy: 'Chargement…',
    done: 'Terminé',
    refused: 'Refusé',
    error: 'Erreur',
    close: 'Fermer',
    code: 'Code',
    unavailable: 'Pas encore disponible',
    enlarge: 'Agrandir la photo',
    insteadOf: 'au lieu de',
    of: 'sur',
  },
  ar: {
    back: 'رجوع',
    busy: 'جارٍ التحميل…',
    done: 'تم',
    refused: 'مرفوض',
    error: 'خطأ',
    close: 'إغلاق',
    code: 'الرمز',
    unavailable: 'غير متاح بعد',
    enlarge: 'تكبير الصورة',
    insteadOf: 'بدلا من',
    of: 'من',
  },
  en: {
    back: 'Back',
    busy: 'Loading…',
    done: 'Done',
    refused: 'Refused',
    error: 'Error',
    close: 'Close',
    code: 'Code',
    unavailable: 'Not available yet',
    enlarge: 'Enlarge the photo',
    insteadOf: 'instead of',
    of: 'of',
  },
}

export const uiText = (name: keyof typeof words.fr) => localized(words)[name]

/** "1/2" would be heard as a half. */
export const outOf = (part: number, all: number) => `${part} ${uiText('of')} ${all}`
