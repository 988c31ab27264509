import { localized } from '../langjs'

const labels = {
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

/** The labels of photos and of the buttons that add them. Most are only read by screen readers. */
export const photoLabel = (name: keyof typeof labels.fr) => localized(labels)[name]
