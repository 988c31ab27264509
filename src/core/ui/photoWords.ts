// What screens with photos call them, mostly to someone who can't see them.
import { ownWords } from '../langjs'

const words = {
  fr: {
    takePhoto: 'Prendre une photo',
    choosePhoto: 'Choisir une photo',
    photo: 'Photo',
    noPhoto: 'Sans photo',
    retry: 'Réessayer',
  },
  ar: {
    takePhoto: 'التقط صورة',
    choosePhoto: 'اختر صورة',
    photo: 'صورة',
    noPhoto: 'بدون صورة',
    retry: 'أعد المحاولة',
  },
  en: {
    takePhoto: 'Take a photo',
    choosePhoto: 'Choose a photo',
    photo: 'Photo',
    noPhoto: 'No photo',
    retry: 'Try again',
  },
}

export const photoWord = (name: keyof typeof words.fr) => ownWords(words)[name]
