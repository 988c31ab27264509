// What is special about verifying a phone number and an e-mail address: the texts, what the user can enter, and the requests.
// `contactVerification.ts` builds the same two screens for both.
import { currentCountry } from '../core/account/currentAccount'
import { exampleEmail } from '../core/constants'
import { validateEmail } from '../core/formats/filters'
import { isCompleteNumber, toNationalNumber } from '../core/formats/phoneNumbers'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { field } from '../core/ui'
import { md5Hex } from '../core/wire/envelope'
import {
  mailVerificationCodes,
  phoneVerificationCodes,
  resendEmailCodeRequest,
  resendSmsCodeRequest,
  sendEmailCodeRequest,
  sendSmsCodeRequest,
} from '../core/wire/install'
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
      hint: [Lang_txt_G[txtG.example], currentCountry().example],
      placeholder: currentCountry().example,
      dir: 'ltr',
      value: number,
      onInput: typed => onInput(toNationalNumber(typed)),
      hidden: isCompleteNumber(number),
    }),
  isComplete: isCompleteNumber,
  hidesFieldWhenComplete: true,
  send: number => sendRequest(sendSmsCodeRequest, () => contactRequestValues(number), { codes: () => true }),
})

export const phoneCodeScreen = contactCodeScreen(phone, {
  texts: () => ({ resend: Lang_txt_G[txtG.resendSms], edited: Lang_txt_G[txtG.newPhoneNumber] }),
  ids: { edit: 'Modifierlenumero', contact: 'divtelephone', code: 'infoSms', resend: 'SMS' },
  resend: number => sendRequest(resendSmsCodeRequest, () => contactRequestValues(number), { codes: () => true }),
})

const mail: ContactKind = {
  icon: 'mail',
  keys: { contact: 'email', isVerified: 'isEmailVerified', code: 'emailCode', wait: 'emailCodeWait' },
  verificationSetting: 'verifiesMail',
  entryScreen: 'Install_Mail',
  codeScreen: 'Install_Mail_CodeVerification',
  responseCodes: mailVerificationCodes,
  // Stored in plain text, because the request for another e-mail has to contain the code.
  toStoredCode: code => code,
}

export const mailEntryScreen = contactEntryScreen(mail, {
  texts: () => ({
    title: Lang_txt_G[txtG.email],
    requirement: Lang_txt_G[txtG.emailRequired],
    method: Lang_txt_G[txtG.verificationByEmail],
    dataNotice: Lang_txt_G[txtG.emailDataNotice],
  }),
  blockId: 'mail',
  field: (address, onInput) =>
    field({
      id: 'input_infoMail',
      type: 'email',
      inputmode: 'email',
      autocomplete: 'email',
      label: Lang_txt_G[txtG.enterEmail],
      hint: [Lang_txt_G[txtG.example], exampleEmail],
      placeholder: exampleEmail,
      dir: 'ltr',
      value: address,
      onInput,
    }),
  isComplete: validateEmail,
  hidesFieldWhenComplete: false,
  send: address => sendRequest(sendEmailCodeRequest, () => contactRequestValues(address), { codes: () => true }),
})

export const mailCodeScreen = contactCodeScreen(mail, {
  texts: () => ({ resend: Lang_txt_G[txtG.resendEmail], edited: Lang_txt_G[txtG.editEmail] }),
  ids: { edit: 'Modifiermail', contact: 'divmail', code: 'infoEmail', resend: 'Email' },
  resend: address =>
    sendRequest(resendEmailCodeRequest, () => ({ ...contactRequestValues(address), sentCode: persistent.emailCode }), {
      codes: () => true,
    }),
})
