// The notice after an order, for example, if there was no response to it. The app doesn't repeat the order, because it may have
// been placed, so the next screen asks the user to check.
import type { TemplateResult } from 'lit-html'
import { localized } from '../langjs'
import { persistent } from '../storage/stores'
import { notice } from '../ui/feedback'
import { liveText } from '../ui/screenReaders'

const noticeText = {
  fr: 'L’une de vos opérations n’a peut-être pas abouti. Vérifiez avant de recommencer.',
  ar: 'لم نتلق بعد ردا على عملية قمت بها. تحقق قبل أن تعيدها.',
  en: 'Something you did may not have gone through. Check before you do it again.',
}

/** Stored before the change is sent, because the app may be closed before the response arrives. */
export const expectConfirmation = (): void => {
  persistent.isChangeUnconfirmed = true
}

/** Called when there is a response, or when the user has seen the notice. */
export const forgetUnconfirmedChange = (): void => {
  persistent.isChangeUnconfirmed = false
}

export const unconfirmedChangeNotice = (): TemplateResult | undefined =>
  persistent.isChangeUnconfirmed ? notice(liveText(localized(noticeText)), 'orange') : undefined
