// Loaded only when an answer got lost.
import { ownWords } from '../langjs'
import { openScreen } from '../navigation'
import { button, notice } from '../ui'
import type { ScreenName } from '../wire/screenNames'
import { forgetUnanswered, noteOnItsWay } from './unanswered'

const words = {
  fr: {
    text: 'Nous n’avons pas encore reçu de réponse à l’une de vos actions. Vérifiez avant de recommencer.',
    look: 'Vérifier',
  },
  ar: { text: 'لم نتلق بعد ردا على عملية قمت بها. تحقق قبل أن تعيدها.', look: 'تحقق' },
  en: { text: 'We got no answer yet to something you did. Check before you do it again.', look: 'Check' },
}

/** Leads there unless any screen shows it. Only then it goes on standing on the next ones. */
export const noAnswer = (place: ScreenName | '') => {
  const { text, look } = ownWords(words)
  const go = (to: ScreenName) => () => {
    // Should another screen open in its place, that one tells it, and ends it.
    forgetUnanswered(to)
    noteOnItsWay()
    openScreen(to, { in: 'content' })
  }
  return notice([text, place && button(look, go(place), { kind: 'secondary' })], 'orange', {
    id: place ? 'unchecked' : 'unanswered',
  })
}
