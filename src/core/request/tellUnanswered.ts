// Loaded only when an answer got lost.
import { ownWords } from '../langjs'
import { openScreen } from '../navigation'
import { button, notice } from '../ui'
import type { ScreenName } from '../wire/screenNames'

const words = {
  fr: {
    text: 'Nous n’avons pas encore reçu de réponse. Vérifiez si c’est fait avant de recommencer.',
    look: 'Vérifier',
  },
  ar: { text: 'لم نتلق أي رد بعد. تحقق هل تم ذلك قبل أن تعيد المحاولة.', look: 'تحقق' },
  en: { text: 'We got no answer yet. Check whether it went through before you send it again.', look: 'Check' },
}

/** Leads there unless the person is there already. */
export const noAnswer = (place: ScreenName | '') => {
  const { text, look } = ownWords(words)
  const go = () => openScreen(place as ScreenName, { in: 'content' })
  return notice([text, place ? button(look, go, { kind: 'secondary' }) : ''], 'orange', { id: 'unanswered' })
}
