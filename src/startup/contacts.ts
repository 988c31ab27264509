// A person gives a phone number, then an e-mail address, and proves each by the code that it receives. The screens are
// the same for both; here is what differs.

import { currentCountry } from '../core/account'
import { logSection } from '../core/console'
import { Exmail } from '../core/constants'
import { function_deviceinfox } from '../core/device/info'
import { validateEmail } from '../core/formats/filters'
import { isCompleteNumber, isForeignNumber, toNationalNumber } from '../core/formats/phoneNumbers'
import { fonction_ProtictionPageTime, vide_LS_Temp } from '../core/installTimeout'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import type { persistentKeys } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import { button, type Field, type IconName } from '../core/ui'
import { md5Hex } from '../core/wire/envelope'
import {
  InstallDivor_CodActivationCompte_mail,
  InstallDivor_CodActivationCompte_mail_RenvoyerEmail,
  InstallDivor_CodActivationCompte_telephonne,
  InstallDivor_CodActivationCompte_telephonne_RenvoyerSMS,
  mailVerificationCodes,
  phoneVerificationCodes,
} from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'
import { Function_InfoCodeActivation } from './installSteps'

const values = (contact: string) => ({
  contact,
  language: persistent.language,
  device: function_deviceinfox(4),
})

interface Sent {
  code: string
  sentCode: string
  wait: string
}

type Key = keyof typeof persistentKeys.verifiedContact | keyof typeof persistentKeys.installTemporary

export interface Step {
  icon: IconName
  offered: 'state_TELE' | 'state_MAIL'
  demanded: 'verifi_TELE' | 'verifi_MAIL'
  screens: { entry: ScreenName; code: ScreenName }
  keys: Record<'contact' | 'state' | 'code' | 'wait', Key>
  texts: () => Record<'title' | 'needed' | 'message' | 'data' | 'please' | 'resend' | 'changed', string>
  ids: Record<'block' | 'input' | 'change' | 'shown' | 'code' | 'way', string>
  input: Pick<Field, 'type' | 'inputmode' | 'autocomplete'>
  example: () => string
  /** What stands in the field of what was typed. */
  read: (typed: string) => string
  complete: (contact: string) => boolean
  /** Why it will never be complete, if so. */
  refuses?: (contact: string) => string | false
  /** A complete contact is shown for a last look, in place of the field. */
  shownBack: boolean
  accepted: readonly string[]
  blockedForNow: string
  send: (contact: string) => Promise<Sent>
  resend: (contact: string) => Promise<{ code: string; wait: string }>
  /** What the phone keeps of the code, to know it again. */
  toStored: (code: string) => string
  stateAfterChange?: 'OFF'
}

const onlyNational = {
  fr: 'Il faut un numéro de téléphone de ce pays.',
  ar: 'يجب إدخال رقم هاتف من هذا البلد.',
  en: 'It has to be a phone number of this country.',
}

export const phoneStep: Step = {
  icon: 'phone',
  offered: 'state_TELE',
  demanded: 'verifi_TELE',
  screens: { entry: 'Install_Telephonne', code: 'Install_Telephonne_CodeVerification' },
  keys: {
    contact: 'phoneNumber',
    state: 'phoneNumberState',
    code: 'phoneCode',
    wait: 'phoneCodeWait',
  },
  texts: () => ({
    title: Lang_txt_G[txtG.phone],
    needed: Lang_txt_G[txtG.phoneRequired],
    message: Lang_txt_G[txtG.verificationBySms],
    data: Lang_txt_G[txtG.phoneDataNotice],
    please: Lang_txt_G[txtG.enterPhoneNumber],
    resend: Lang_txt_G[txtG.resendSms],
    changed: Lang_txt_G[txtG.newPhoneNumber],
  }),
  ids: {
    block: 'telephonne',
    input: 'input_infoTelephone',
    change: 'Modifierlenumero',
    shown: 'divtelephone',
    code: 'infoSms',
    way: 'SMS',
  },
  input: { type: 'tel', inputmode: 'numeric', autocomplete: 'tel-national' },
  example: () => currentCountry().example,
  read: toNationalNumber,
  complete: isCompleteNumber,
  refuses: number => isForeignNumber(number) && localized(onlyNational),
  shownBack: true,
  accepted: [
    phoneVerificationCodes.sent,
    phoneVerificationCodes.unchecked,
    phoneVerificationCodes.unblocked,
    phoneVerificationCodes.notSent,
  ],
  blockedForNow: phoneVerificationCodes.blockedForNow,
  send: number => ask(InstallDivor_CodActivationCompte_telephonne, () => values(number), { codes: 'any' }),
  resend: number =>
    ask(InstallDivor_CodActivationCompte_telephonne_RenvoyerSMS, () => values(number), { codes: 'any' }),
  toStored: md5Hex,
  stateAfterChange: 'OFF',
}

export const mailStep: Step = {
  icon: 'mail',
  offered: 'state_MAIL',
  demanded: 'verifi_MAIL',
  screens: { entry: 'Install_Mail', code: 'Install_Mail_CodeVerification' },
  keys: {
    contact: 'email',
    state: 'emailState',
    code: 'emailCode',
    wait: 'emailCodeWait',
  },
  texts: () => ({
    title: Lang_txt_G[txtG.email],
    needed: Lang_txt_G[txtG.emailRequired],
    message: Lang_txt_G[txtG.verificationByEmail],
    data: Lang_txt_G[txtG.emailDataNotice],
    please: Lang_txt_G[txtG.enterEmail],
    resend: Lang_txt_G[txtG.resendEmail],
    changed: Lang_txt_G[txtG.editEmail],
  }),
  ids: {
    block: 'mail',
    input: 'input_infoMail',
    change: 'Modifiermail',
    shown: 'divmail',
    code: 'infoEmail',
    way: 'Email',
  },
  input: { type: 'email', inputmode: 'email', autocomplete: 'email' },
  example: () => Exmail,
  read: typed => typed,
  complete: validateEmail,
  shownBack: false,
  accepted: [
    mailVerificationCodes.sent,
    mailVerificationCodes.unchecked,
    mailVerificationCodes.unblocked,
    mailVerificationCodes.notSent,
  ],
  blockedForNow: mailVerificationCodes.blockedForNow,
  send: address => ask(InstallDivor_CodActivationCompte_mail, () => values(address), { codes: 'any' }),
  // The server wants its own code back.
  resend: address =>
    ask(
      InstallDivor_CodActivationCompte_mail_RenvoyerEmail,
      () => ({ ...values(address), sentCode: persistent.emailCode }),
      { codes: 'any' },
    ),
  toStored: code => code,
}

export const goOn = () => openScreen(Function_InfoCodeActivation(), { after: 100 })

export const openStep = (name: ScreenName, after = 100) => {
  persistent.installScreen = name
  openScreen(name, { after })
}

export const contactScreenDefaults = {
  window: 'whole',
  section: logSection.installation,
  bind: fonction_ProtictionPageTime,
} as const

/** Whoever chose the wrong country begins anew. */
export const cancelInstallButton = () =>
  button(Lang_txt_G[txtG.cancel], () => vide_LS_Temp(1000), { id: 'btn_anullinstalation', kind: 'quiet' })
