// Defines how the verification of a phone number differs from that of an e-mail address. Both use the same screens:
// `contactEntry.ts` and `contactCode.ts`.
import { currentCountry } from '../core/account'
import { logSection } from '../core/console'
import { exampleEmail } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import { validateEmail } from '../core/formats/filters'
import { isCompleteNumber, isForeignNumber, toNationalNumber } from '../core/formats/phoneNumbers'
import { startInstallTimeout } from '../core/installTimeout'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { sendRequest } from '../core/request/sendRequest'
import type { persistentKeys } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import type { FieldOptions, IconName } from '../core/ui'
import { md5Hex } from '../core/wire/envelope'
import {
  mailVerificationCodes,
  phoneVerificationCodes,
  resendEmailCodeRequest,
  resendSmsCodeRequest,
  sendEmailCodeRequest,
  sendSmsCodeRequest,
} from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'

const requestValues = (contact: string) => ({
  contact,
  language: persistent.language,
  device: deviceInfo(deviceField.id),
})

type StorageKey = keyof typeof persistentKeys.verifiedContact | keyof typeof persistentKeys.installTemporary

/** A `contact` is a phone number or an e-mail address. */
export interface ContactStep {
  icon: IconName
  /** The country's setting that says whether users have to complete this step. */
  entrySetting: 'requestsPhone' | 'requestsMail'
  /** The country's setting that says whether users also have to enter a code from an SMS or e-mail. */
  verificationSetting: 'verifiesPhone' | 'verifiesMail'
  screens: { entry: ScreenName; code: ScreenName }
  keys: Record<'contact' | 'state' | 'code' | 'wait', StorageKey>
  texts: () => Record<'title' | 'requirement' | 'method' | 'dataNotice' | 'label' | 'resend' | 'edited', string>
  ids: Record<'block' | 'input' | 'edit' | 'contact' | 'code' | 'channel', string>
  input: Pick<FieldOptions, 'type' | 'inputmode' | 'autocomplete'>
  example: () => string
  /** Corrects the text in the field while the user types. */
  normalize: (typed: string) => string
  isComplete: (contact: string) => boolean
  findError?: (contact: string) => string | false
  /** Whether plain text replaces the field once the contact is complete, so that the user can check it. */
  hidesFieldWhenComplete: boolean
  responseCodes: Record<keyof typeof phoneVerificationCodes, string>
  /** `wait` is the number of seconds until the user can request another code. */
  send: (contact: string) => Promise<{ code: string; sentCodeOrBlockEnd: string; wait: string }>
  resend: (contact: string) => Promise<{ code: string; wait: string }>
  toStoredCode: (code: string) => string
}

const foreignNumberError = {
  fr: 'Il faut un numéro de téléphone de ce pays.',
  ar: 'يجب إدخال رقم هاتف من هذا البلد.',
  en: 'It has to be a phone number from this country.',
}

export const phoneStep: ContactStep = {
  icon: 'phone',
  entrySetting: 'requestsPhone',
  verificationSetting: 'verifiesPhone',
  screens: { entry: 'Install_Telephonne', code: 'Install_Telephonne_CodeVerification' },
  keys: {
    contact: 'phoneNumber',
    state: 'phoneNumberState',
    code: 'phoneCode',
    wait: 'phoneCodeWait',
  },
  texts: () => ({
    title: Lang_txt_G[txtG.phone],
    requirement: Lang_txt_G[txtG.phoneRequired],
    method: Lang_txt_G[txtG.verificationBySms],
    dataNotice: Lang_txt_G[txtG.phoneDataNotice],
    label: Lang_txt_G[txtG.enterPhoneNumber],
    resend: Lang_txt_G[txtG.resendSms],
    edited: Lang_txt_G[txtG.newPhoneNumber],
  }),
  ids: {
    block: 'telephonne',
    input: 'input_infoTelephone',
    edit: 'Modifierlenumero',
    contact: 'divtelephone',
    code: 'infoSms',
    channel: 'SMS',
  },
  input: { type: 'tel', inputmode: 'numeric', autocomplete: 'tel-national' },
  example: () => currentCountry().example,
  normalize: toNationalNumber,
  isComplete: isCompleteNumber,
  findError: number => isForeignNumber(number) && localized(foreignNumberError),
  hidesFieldWhenComplete: true,
  responseCodes: phoneVerificationCodes,
  send: number => sendRequest(sendSmsCodeRequest, () => requestValues(number), { codes: 'any' }),
  resend: number => sendRequest(resendSmsCodeRequest, () => requestValues(number), { codes: 'any' }),
  toStoredCode: md5Hex,
}

export const mailStep: ContactStep = {
  icon: 'mail',
  entrySetting: 'requestsMail',
  verificationSetting: 'verifiesMail',
  screens: { entry: 'Install_Mail', code: 'Install_Mail_CodeVerification' },
  keys: {
    contact: 'email',
    state: 'emailState',
    code: 'emailCode',
    wait: 'emailCodeWait',
  },
  texts: () => ({
    title: Lang_txt_G[txtG.email],
    requirement: Lang_txt_G[txtG.emailRequired],
    method: Lang_txt_G[txtG.verificationByEmail],
    dataNotice: Lang_txt_G[txtG.emailDataNotice],
    label: Lang_txt_G[txtG.enterEmail],
    resend: Lang_txt_G[txtG.resendEmail],
    edited: Lang_txt_G[txtG.editEmail],
  }),
  ids: {
    block: 'mail',
    input: 'input_infoMail',
    edit: 'Modifiermail',
    contact: 'divmail',
    code: 'infoEmail',
    channel: 'Email',
  },
  input: { type: 'email', inputmode: 'email', autocomplete: 'email' },
  example: () => exampleEmail,
  normalize: typed => typed,
  isComplete: validateEmail,
  hidesFieldWhenComplete: false,
  responseCodes: mailVerificationCodes,
  send: address => sendRequest(sendEmailCodeRequest, () => requestValues(address), { codes: 'any' }),
  resend: address =>
    sendRequest(
      resendEmailCodeRequest,
      // The server sends this code again, so the request has to contain it.
      () => ({ ...requestValues(address), sentCode: persistent.emailCode }),
      { codes: 'any' },
    ),
  toStoredCode: code => code,
}

export const contactScreenDefaults = {
  window: 'whole',
  section: logSection.installation,
  onFirstRender: startInstallTimeout,
} as const
