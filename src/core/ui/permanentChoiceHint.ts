import { localized } from '../langjs'

/** Returns a hint for choices that the user can't change later. */
export const permanentChoiceHint = (): string =>
  localized({
    fr: 'Choix définitif dans l’application.',
    ar: 'لا يمكن تغيير ذلك لاحقا في التطبيق.',
    en: 'This can’t be changed later in the app.',
  })
