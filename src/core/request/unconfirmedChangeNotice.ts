// The notice that a change may not have been saved. Only loaded when there is such a change.
import type { TemplateResult } from 'lit-html'
import { localized } from '../langjs'
import { openScreen } from '../navigation'
import { button, notice } from '../ui'
import type { ScreenName } from '../wire/screenNames'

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
export const unconfirmedChangeNotice = (screenToCheck?: ScreenName): TemplateResult =>
  notice([localized(unconfirmedTexts).text, screenToCheck && checkButton(screenToCheck)], 'orange')
