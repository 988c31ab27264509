// What controls say to someone who can't see them, and the one button that no screen words itself.
import { ownWords } from '../langjs'

const words = {
  fr: {
    back: 'Retour',
    busy: 'Chargement…',
    done: 'Terminé',
    refused: 'Refusé',
    error: 'Erreur',
    retry: 'Réessayer',
    close: 'Fermer',
    code: 'Code',
    progress: 'Avancement',
  },
  ar: {
    back: 'رجوع',
    busy: 'جارٍ التحميل…',
    done: 'تم',
    refused: 'مرفوض',
    error: 'خطأ',
    retry: 'أعد المحاولة',
    close: 'إغلاق',
    code: 'الرمز',
    progress: 'التقدم',
  },
  en: {
    back: 'Back',
    busy: 'Loading…',
    done: 'Done',
    refused: 'Refused',
    error: 'Error',
    retry: 'Try again',
    close: 'Close',
    code: 'Code',
    progress: 'Progress',
  },
}

export const word = (name: keyof typeof words.fr) => ownWords(words)[name]
