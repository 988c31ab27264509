// The steps of the installation on which users enter their phone number or their e-mail address, here called the `contact`. If the
// country requires it, the next step asks for the code that was sent there: see `contactCode.ts`.
import { html, nothing, type TemplateResult } from 'lit-html'
import './startup.css'
import { currentCountry } from '../core/account/currentAccount'
import { logSection } from '../core/console'
import { exampleEmail } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import { validateEmail } from '../core/formats/filters'
import { isCompleteNumber, toNationalNumber } from '../core/formats/phoneNumbers'
import { requireCurrentInstallStep } from '../core/guards'
import { openAndStoreInstallScreen, openNextInstallScreen, startInstallTimeout } from '../core/installSteps'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen, runWhenPressEffectEnds } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { deleteUnsavedInput } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import {
  button,
  field,
  icon,
  lineBreaksToHtml,
  notice,
  pageHeader,
  spinner,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { privacyNotice } from '../core/ui/legal'
import { md5Hex } from '../core/wire/envelope'
import {
  mailVerificationCodes,
  phoneVerificationCodes,
  sendEmailCodeRequest,
  sendSmsCodeRequest,
  verificationSettingsCodec,
} from '../core/wire/install'
import type { ResponseOf } from '../core/wire/verb'

// ---- What both steps need to know ----

/** `keys` says where the values are stored. After `wait` seconds, the user can request another code. */
export const phone = {
  icon: 'phone',
  keys: { contact: 'phoneNumber', isVerified: 'isPhoneNumberVerified', code: 'phoneCode', wait: 'phoneCodeWait' },
  entryScreen: 'Install_Telephonne',
  codeScreen: 'Install_Telephonne_CodeVerification',
  // The code isn't stored in plain text, so that it can't simply be read on the phone.
  toStoredCode: md5Hex,
} as const

export const mail = {
  icon: 'mail',
  keys: { contact: 'email', isVerified: 'isEmailVerified', code: 'emailCode', wait: 'emailCodeWait' },
  entryScreen: 'Install_Mail',
  codeScreen: 'Install_Mail_CodeVerification',
  // Stored in plain text, because the request for another e-mail has to contain the code.
  toStoredCode: (code: string) => code,
} as const

export type ContactKind = typeof phone | typeof mail

export const contactRequestValues = (contact: string) => ({
  contact,
  language: persistent.language,
  device: deviceInfo(deviceField.id),
})

// ---- The screen ----

interface ContactEntry {
  texts: () => Record<'title' | 'requirement' | 'method' | 'dataNotice', string>
  /** The end of the buttons' ids. */
  blockId: string
  field: (contact: string, onInput: (contact: string) => void) => TemplateResult
  isComplete: (contact: string) => boolean
  /** Whether plain text replaces the field once the contact is complete, so that the user can check it. */
  hidesFieldWhenComplete: boolean
  send: (contact: string) => Promise<SentCode>
  responseCodes: Record<keyof typeof phoneVerificationCodes, string>
  /** The country's setting that says whether the user has to enter the code. */
  verificationSetting: 'verifiesPhone' | 'verifiesMail'
}

type SentCode = ResponseOf<typeof sendSmsCodeRequest>

const contactEntryScreen = (kind: ContactKind, entry: ContactEntry): ScreenDefinition => {
  const { texts, blockId, hidesFieldWhenComplete } = entry
  let contact = ''
  let state: 'typing' | 'sending' | 'refused' = 'typing'
  let errorMessage = ''

  const onInput = (typed: string) => {
    contact = typed
    redrawScreen()
  }

  const confirmation = () => html`
    <div id="onoff_${blockId}" class="confirmation">
      ${hidesFieldWhenComplete ? html`<p class="contact">${icon(kind.icon)} <bdi id="listele_infoTelephone">${contact}</bdi></p>` : nothing}
      ${state === 'typing' ? confirmationButtons() : nothing}
      ${state === 'sending' ? html`<p id="infoajax">${spinner()}</p>` : nothing}
      ${state === 'refused' ? notice(lineBreaksToHtml(errorMessage), 'red', { id: 'msg_sql' }) : nothing}
    </div>`

  const confirmationButtons = () => html`
    <div id="btn_${blockId}">
      ${button(Lang_txt_G[txtG.confirm], tapHandler(send), { id: `on_${blockId}` })}
      ${
        hidesFieldWhenComplete
          ? // Without a complete number, its field is displayed again.
            button(
              Lang_txt_G[txtG.editContact],
              tapHandler(() => onInput('')),
              { id: `off_${blockId}`, kind: 'quiet' },
            )
          : nothing
      }
    </div>`

  const tapHandler = (action: () => void) => tapHandlerWithPressEffect(() => runWhenPressEffectEnds(action))

  const send = async () => {
    state = 'sending'
    redrawScreen()
    // The user may change the field before there is a response.
    const sentContact = contact
    const response = await entry.send(sentContact)
    const { sent, unchecked, unblocked, notSent, blockedForNow } = entry.responseCodes
    const { code, sentCodeOrBlockEnd } = response
    // Once accepted, the next visit begins with an empty field. After a refusal, the user enters another contact.
    deleteUnsavedInput()
    if ([sent, unchecked, unblocked, notSent].includes(code)) return storeContactAndContinue(sentContact, response)
    state = 'refused'
    errorMessage = messageForCode(code)
    if (code === blockedForNow) errorMessage += `\n${Lang_txt_G[txtG.availableAfter]}\n${sentCodeOrBlockEnd}`
    redrawScreen()
    reloadScreen(code === blockedForNow ? 5000 : 2000)
  }

  const storeContactAndContinue = (sentContact: string, { sentCodeOrBlockEnd, wait }: SentCode) => {
    const { keys, codeScreen, toStoredCode } = kind
    persistent[keys.contact] = sentContact
    persistent[keys.isVerified] = false
    const requiresCode = verificationSettingsCodec.read(persistent.verificationSettings)[entry.verificationSetting]
    persistent[keys.code] = requiresCode ? toStoredCode(sentCodeOrBlockEnd) : ''
    if (!requiresCode) return openNextInstallScreen()
    persistent[keys.wait] = wait
    void openAndStoreInstallScreen(codeScreen)
  }

  return defineScreen({
    window: 'whole',
    section: logSection.installation,
    guards: [requireCurrentInstallStep],
    view: () => html`
      ${pageHeader(texts().title, { subtitle: [texts().requirement, '. ', texts().method] })}
      ${entry.field(contact, onInput)}
      ${entry.isComplete(contact) ? confirmation() : nothing}
      ${privacyNotice(texts().dataNotice)}`,
    onFirstRender: startInstallTimeout,
  })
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
  responseCodes: phoneVerificationCodes,
  verificationSetting: 'verifiesPhone',
})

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
  responseCodes: mailVerificationCodes,
  verificationSetting: 'verifiesMail',
})
