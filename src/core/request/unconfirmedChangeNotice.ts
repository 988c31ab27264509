// The notice that a change may not have been saved. Only loaded when there is such a change.
import type { TemplateResult } from 'lit-html'
import { localized } from '../langjs'
import { openScreen } from '../navigation'
import { button, notice } from '../ui'
import type { ScreenName } from '../wire/screenNames'
import { mustShowUnconfirmedChange } from './unconfirmedChanges'

const unconfirmedTexts = {
  fr: { text: 'L’une de vos opérations n’a peut-être pas abouti. Vérifiez avant de recommencer.', check: 'Vérifier' },
  ar: { text: 'لم نتلق بعد ردا على عملية قمت بها. تحقق قبل أن تعيدها.', check: 'تحقق' },
  en: { text: 'Something you did may not have gone through. Check before you do it again.', check: 'Check' },
}

const checkButton = (screenToCheck: ScreenName) =>
  button(localized(unconfirmedTexts).check, () => openScreen(screenToCheck, { target: 'content' }), {
    kind: 'secondary',
  })

/** A notice that the servers haven't confirmed a change yet. A button opens `screenToCheck`, if it is given. */
export const unconfirmedChangeNotice = (screenToCheck?: ScreenName): TemplateResult => {
  const content = [localized(unconfirmedTexts).text, screenToCheck && checkButton(screenToCheck)]
  // If the shell opens another screen while the notice is visible, it finds the notice by this id, and repeats it
  // there. A notice with a button needs no id, because later screens show it anyway.
  const id = screenToCheck ? undefined : 'unanswered'
  // Advertisements must not cover the notice when the user sees it for the first or the last time.
  const needsAttention = mustShowUnconfirmedChange()
  return notice(content, 'orange', { id, needsAttention })
}
