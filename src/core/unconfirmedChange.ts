import type { TemplateResult } from 'lit-html'
import { localized } from './langjs'
import { notice } from './ui/feedback'

const texts = {
  fr: 'L’une de vos opérations n’a peut-être pas abouti. Vérifiez avant de recommencer.',
  ar: 'لم نتلق بعد ردا على عملية قمت بها. تحقق قبل أن تعيدها.',
  en: 'Something you did may not have gone through. Check before you do it again.',
}

/** Displayed when there was no response to an order, for example. */
export const unconfirmedChangeNotice = (): TemplateResult => notice(localized(texts), 'orange')
