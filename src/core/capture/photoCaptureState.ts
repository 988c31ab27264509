// What a screen for taking or selecting a photo currently shows. Only one such screen is open at a time.
import { redrawScreen } from '../draw'

export const texts = {
  fr: {
    offline: 'Pas de réseau. Restez sur cet écran\u00a0: la photo partira dès que le réseau reviendra.',
    lost: 'La photo n’a pas été enregistrée. Ajoutez-la de nouveau.',
    unreadable: 'Cette photo ne peut pas être lue. Choisissez-en une autre.',
  },
  ar: {
    offline: 'لا توجد شبكة. ابق في هذه الشاشة: ستُرسل الصورة فور عودة الشبكة.',
    lost: 'لم تُحفظ الصورة. أضفها من جديد.',
    unreadable: 'لا يمكن قراءة هذه الصورة. اختر صورة أخرى.',
  },
  en: {
    offline: 'No network. Stay on this screen: the photo will be sent as soon as the network is back.',
    lost: 'The photo wasn’t saved. Please add it again.',
    unreadable: 'This photo can’t be read. Please choose another one.',
  },
}

type State =
  /** `error` says why the previous photo can't be used. */
  | { status: 'needsPhoto'; error?: string }
  /** `progress` goes from 0 to 1, or is undefined if unknown. `retry` lets the user try again without waiting. */
  | { status: 'busy'; message: string; progress?: number; retry?: () => void }
  /** `retry` uploads the same photo again. */
  | { status: 'failed'; error: string; retry?: () => void }

export let state: State = { status: 'needsPhoto' }
export const setState = (newState: State): void => {
  state = newState
  redrawScreen()
}
