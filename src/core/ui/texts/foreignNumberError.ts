import { isForeignNumber } from '../../formats/phoneNumbers'
import { localized } from '../../langjs'

export const foreignNumberError = (number: string): string | false =>
  isForeignNumber(number) &&
  localized({
    fr: 'Il faut un numéro de téléphone de ce pays.',
    ar: 'يجب إدخال رقم هاتف من هذا البلد.',
    en: 'It has to be a phone number from this country.',
  })
