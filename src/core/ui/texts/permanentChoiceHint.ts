import { localized } from '../../langjs'

export const permanentChoiceHint = (): string =>
  localized({
    fr: 'Choix définitif dans l’application.',
    ar: 'لا يمكن تغيير ذلك لاحقا في التطبيق.',
    en: 'This can’t be changed later in the app.',
  })
