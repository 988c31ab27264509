// What screens with photos call them, mostly to someone who can't see them.
import { localized } from '../langjs'

const words = {
  fr: {
    takePhoto: 'Prendre une photo',
    choosePhoto: 'Choisir une photo',
    photo: 'Photo',
    noPhoto: 'Sans photo',
  },
  ar: {
    takePhoto: 'التقط صورة',
    choosePhoto: 'اختر صورة',
    photo: 'صورة',
    noPhoto: 'بدون صورة',
  },
  en: {
    takePhoto: 'Take a photo',
    choosePhoto: 'Choose a photo',
    photo: 'Photo',
    noPhoto: 'No photo',
  },
}

export const photoLabel = (name: keyof typeof words.fr) => localized(words)[name]
