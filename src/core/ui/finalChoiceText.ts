import { localized } from '../langjs'

/** A hint below choices that the user can't change later. */
export const finalChoiceText = () =>
  localized({
    fr: 'Choix définitif dans l’application.',
    ar: 'لا يمكن تغيير ذلك لاحقا في التطبيق.',
    en: 'This can’t be changed later in the app.',
  })
