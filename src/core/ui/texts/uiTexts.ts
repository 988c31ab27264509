// The texts that are built into the controls and popups. Some are only read by screen readers.
import { localized } from '../../langjs'

const texts = {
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

export const uiText = (name: keyof typeof texts.fr): string => localized(texts)[name]

/** Screen readers would read "1/2" as "one half". */
export const partOfTotalText = (part: number, total: number): string => `${part} ${uiText('of')} ${total}`
