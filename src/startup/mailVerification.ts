// The screens that ask for the user's e-mail address, and for the code that was sent to it.
import { exampleEmail } from '../core/constants'
import { validateEmail } from '../core/formats/filters'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import { persistent } from '../core/storage/stores'
import { field } from '../core/ui'
import { mailVerificationCodes, resendEmailCodeRequest, sendEmailCodeRequest } from '../core/wire/install'
import { type ContactKind, contactCodeScreen, contactEntryScreen, contactRequestValues } from './contactVerification'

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
  send: address => sendRequest(sendEmailCodeRequest, () => contactRequestValues(address), { codes: 'any' }),
})

export const mailCodeScreen = contactCodeScreen(mail, {
  texts: () => ({ resend: Lang_txt_G[txtG.resendEmail], edited: Lang_txt_G[txtG.editEmail] }),
  ids: { edit: 'Modifiermail', contact: 'divmail', code: 'infoEmail', resend: 'Email' },
  resend: address =>
    sendRequest(resendEmailCodeRequest, () => ({ ...contactRequestValues(address), sentCode: persistent.emailCode }), {
      codes: 'any',
    }),
})
