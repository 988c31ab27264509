// The screens that ask for the user's phone number, and for the code that was sent to it.
import { currentCountry } from '../core/account/currentAccount'
import { isCompleteNumber, isForeignNumber, toNationalNumber } from '../core/formats/phoneNumbers'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { field } from '../core/ui'
import { md5Hex } from '../core/wire/envelope'
import { phoneVerificationCodes, resendSmsCodeRequest, sendSmsCodeRequest } from '../core/wire/install'
import { type ContactKind, contactCodeScreen, contactEntryScreen, contactRequestValues } from './contactVerification'

const phone: ContactKind = {
  icon: 'phone',
  keys: { contact: 'phoneNumber', isVerified: 'isPhoneNumberVerified', code: 'phoneCode', wait: 'phoneCodeWait' },
  verificationSetting: 'verifiesPhone',
  entryScreen: 'Install_Telephonne',
  codeScreen: 'Install_Telephonne_CodeVerification',
  responseCodes: phoneVerificationCodes,
  // The code isn't stored in plain text, so that it can't simply be read on the phone.
  toStoredCode: md5Hex,
}

const foreignNumberError = {
  fr: 'Il faut un numéro de téléphone de ce pays.',
  ar: 'يجب إدخال رقم هاتف من هذا البلد.',
  en: 'It has to be a phone number from this country.',
}

/** Otherwise, the field stays visible, because the app can't know when the number is finished. */
const isNumberLengthKnown = Number(currentCountry().digits) > 0

export const phoneEntryScreen = contactEntryScreen(phone, {
  texts: () => ({
    title: Lang_txt_G[txtG.phone],
    requirement: Lang_txt_G[txtG.phoneRequired],
    method: Lang_txt_G[txtG.verificationBySms],
    dataNotice: Lang_txt_G[txtG.phoneDataNotice],
  }),
  blockId: 'telephonne',
  field: (number, onInput) =>
    field({
      id: 'input_infoTelephone',
      type: 'tel',
      inputmode: 'numeric',
      autocomplete: 'tel-national',
      label: Lang_txt_G[txtG.enterPhoneNumber],
      hint: currentCountry().example && [Lang_txt_G[txtG.example], currentCountry().example],
      placeholder: currentCountry().example,
      dir: 'ltr',
      value: number,
      error: isForeignNumber(number) && localized(foreignNumberError),
      onInput: typed => onInput(toNationalNumber(typed)),
      hidden: isNumberLengthKnown && isCompleteNumber(number),
    }),
  isComplete: isCompleteNumber,
  hidesFieldWhenComplete: isNumberLengthKnown,
  send: number => sendRequest(sendSmsCodeRequest, () => contactRequestValues(number), { codes: 'any' }),
})

export const phoneCodeScreen = contactCodeScreen(phone, {
  texts: () => ({ resend: Lang_txt_G[txtG.resendSms], edited: Lang_txt_G[txtG.newPhoneNumber] }),
  ids: { edit: 'Modifierlenumero', contact: 'divtelephone', code: 'infoSms', resend: 'SMS' },
  resend: number => sendRequest(resendSmsCodeRequest, () => contactRequestValues(number), { codes: 'any' }),
})
