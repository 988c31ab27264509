import { localized } from '../../langjs'

const labels = {
  fr: { takePhoto: 'Prendre une photo', choosePhoto: 'Choisir une photo', photo: 'Photo', noPhoto: 'Sans photo' },
  ar: { takePhoto: 'التقط صورة', choosePhoto: 'اختر صورة', photo: 'صورة', noPhoto: 'بدون صورة' },
  en: { takePhoto: 'Take a photo', choosePhoto: 'Choose a photo', photo: 'Photo', noPhoto: 'No photo' },
}

/** Many of these labels are only read by screen readers. */
export const localizedPhotoLabel = (name: keyof typeof labels.fr): string => localized(labels)[name]
