// What nobody can correct in the app afterwards says so where it is chosen.
import { localized } from '../langjs'

export const finalChoiceText = () =>
  localized({
    fr: 'Choix définitif dans l’application.',
    ar: 'لا يمكن تغيير ذلك لاحقا في التطبيق.',
    en: 'This can’t be changed later in the app.',
  })
