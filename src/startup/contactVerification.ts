// The steps of the installation that verify the phone number and the e-mail address, here called the `contact`. The user enters it
// on the first screen. If the country requires it, the second screen asks for the code that was sent there.
import { html, nothing } from 'lit-html'
import './startup.css'
import { currentCountry } from '../core/account/currentAccount'
import { logSection } from '../core/console'
import { exampleEmail } from '../core/constants'
import { deviceField, deviceInfo } from '../core/device/info'
import { validateEmail } from '../core/formats/filters'
import { isCompleteNumber, toNationalNumber } from '../core/formats/phoneNumbers'
import { requireCurrentInstallStep } from '../core/guards'
import {
  openAndStoreInstallScreen,
  openNextInstallScreen,
  restartInstallation,
  startInstallTimeout,
} from '../core/installSteps'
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
  codeInput,
  field,
  icon,
  lineBreaksToHtml,
  notice,
  pageHeader,
  progressBar,
  spinner,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { privacyNotice } from '../core/ui/legal'
import { md5Hex } from '../core/wire/envelope'
import {
  codeResentCode,
  mailVerificationCodes,
  phoneVerificationCodes,
  resendEmailCodeRequest,
  resendSmsCodeRequest,
  sendEmailCodeRequest,
  sendSmsCodeRequest,
  verificationSettingsCodec,
} from '../core/wire/install'
import type { ResponseOf } from '../core/wire/verb'

// ---- How the two contacts differ ----

const requestValues = (contact: string) => ({
  contact,
  language: persistent.language,
  device: deviceInfo(deviceField.id),
})
/** The screens show a message for every code. */
const anyCode = { codes: () => true }

const phone = {
  icon: 'phone',
  screens: { entry: 'Install_Telephonne', code: 'Install_Telephonne_CodeVerification' },
  // Where the values are stored. After `wait` seconds, the user can request another code.
  keys: { contact: 'phoneNumber', isVerified: 'isPhoneNumberVerified', code: 'phoneCode', wait: 'phoneCodeWait' },
  ids: { entry: 'telephonne', edit: 'Modifierlenumero', contact: 'divtelephone', code: 'infoSms', resend: 'SMS' },
  texts: () => ({
    title: Lang_txt_G[txtG.phone],
    purpose: [Lang_txt_G[txtG.phoneRequired], '. ', Lang_txt_G[txtG.verificationBySms]],
    dataNotice: Lang_txt_G[txtG.phoneDataNotice],
    resend: Lang_txt_G[txtG.resendSms],
    edited: Lang_txt_G[txtG.newPhoneNumber],
  }),
  field: (number: string, onInput: (number: string) => void) =>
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
  // Plain text replaces the field once the number is complete, so that the user can check it.
  hidesCompleteField: true,
  send: (number: string) => sendRequest(sendSmsCodeRequest, () => requestValues(number), anyCode),
  resend: (number: string) => sendRequest(resendSmsCodeRequest, () => requestValues(number), anyCode),
  responseCodes: phoneVerificationCodes,
  // The country's setting that says whether the user has to enter a code.
  requiresCode: 'verifiesPhone',
  // The code isn't stored in plain text, so that it can't simply be read on the phone.
  toStoredCode: md5Hex,
} as const

const mail = {
  icon: 'mail',
  screens: { entry: 'Install_Mail', code: 'Install_Mail_CodeVerification' },
  keys: { contact: 'email', isVerified: 'isEmailVerified', code: 'emailCode', wait: 'emailCodeWait' },
  ids: { entry: 'mail', edit: 'Modifiermail', contact: 'divmail', code: 'infoEmail', resend: 'Email' },
  texts: () => ({
    title: Lang_txt_G[txtG.email],
    purpose: [Lang_txt_G[txtG.emailRequired], '. ', Lang_txt_G[txtG.verificationByEmail]],
    dataNotice: Lang_txt_G[txtG.emailDataNotice],
    resend: Lang_txt_G[txtG.resendEmail],
    edited: Lang_txt_G[txtG.editEmail],
  }),
  field: (address: string, onInput: (address: string) => void) =>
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
  hidesCompleteField: false,
  send: (address: string) => sendRequest(sendEmailCodeRequest, () => requestValues(address), anyCode),
  resend: (address: string) =>
    sendRequest(resendEmailCodeRequest, () => ({ ...requestValues(address), sentCode: persistent.emailCode }), anyCode),
  responseCodes: mailVerificationCodes,
  requiresCode: 'verifiesMail',
  // Stored in plain text, because the request for another e-mail has to contain the code.
  toStoredCode: (code: string) => code,
} as const

type ContactKind = typeof phone | typeof mail

const tapHandler = (action: () => void) => tapHandlerWithPressEffect(() => runWhenPressEffectEnds(action))

// ---- Entering the contact ----

const entryScreen = (kind: ContactKind): ScreenDefinition => {
  const { keys, ids, texts, hidesCompleteField } = kind
  let contact = ''
  let state: 'typing' | 'sending' | 'refused' = 'typing'
  let errorMessage = ''

  const onInput = (typed: string) => {
    contact = typed
    redrawScreen()
  }

  const confirmation = () => html`
    <div id="onoff_${ids.entry}" class="confirmation">
      ${hidesCompleteField ? html`<p class="contact">${icon(kind.icon)} <bdi id="listele_infoTelephone">${contact}</bdi></p>` : nothing}
      ${state === 'typing' ? confirmationButtons() : nothing}
      ${state === 'sending' ? html`<p id="infoajax">${spinner()}</p>` : nothing}
      ${state === 'refused' ? notice(lineBreaksToHtml(errorMessage), 'red', { id: 'msg_sql' }) : nothing}
    </div>`

  const confirmationButtons = () => {
    // Without a complete number, its field is displayed again.
    const clearContact = tapHandler(() => onInput(''))
    const editButton = () =>
      button(Lang_txt_G[txtG.editContact], clearContact, { id: `off_${ids.entry}`, kind: 'quiet' })
    return html`
      <div id="btn_${ids.entry}">
        ${button(Lang_txt_G[txtG.confirm], tapHandler(send), { id: `on_${ids.entry}` })}
        ${hidesCompleteField ? editButton() : nothing}
      </div>`
  }

  const send = async () => {
    state = 'sending'
    redrawScreen()
    // The user may change the field before there is a response.
    const sentContact = contact
    const response = await kind.send(sentContact)
    const { sent, unchecked, unblocked, notSent, blockedForNow }: Record<string, string> = kind.responseCodes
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

  const storeContactAndContinue = (sentContact: string, response: ResponseOf<typeof sendSmsCodeRequest>) => {
    persistent[keys.contact] = sentContact
    persistent[keys.isVerified] = false
    const requiresCode = verificationSettingsCodec.read(persistent.verificationSettings)[kind.requiresCode]
    persistent[keys.code] = requiresCode ? kind.toStoredCode(response.sentCodeOrBlockEnd) : ''
    if (!requiresCode) return openNextInstallScreen()
    persistent[keys.wait] = response.wait
    void openAndStoreInstallScreen(kind.screens.code)
  }

  return defineScreen({
    window: 'whole',
    section: logSection.installation,
    guards: [requireCurrentInstallStep],
    view: () => html`
      ${pageHeader(texts().title, { subtitle: texts().purpose })}
      ${kind.field(contact, onInput)}
      ${kind.isComplete(contact) ? confirmation() : nothing}
      ${privacyNotice(texts().dataNotice)}`,
    onFirstRender: startInstallTimeout,
  })
}

// ---- Entering the code ----

/** Called when the field gets the focus, because users retype a code instead of correcting it. */
const clearField = ({ target }: Event) => {
  const input = target as HTMLInputElement
  input.value = ''
  // This event updates the boxes that display the digits.
  input.dispatchEvent(new Event('input'))
}

/** After an error, the screen reloads, so that it begins anew, also with the time until the user can request another code. */
const codeScreen = ({ icon: iconName, screens, keys, ids, texts, resend, toStoredCode }: ContactKind) => {
  let state: 'typing' | 'right' | 'wrong' | 'edited' = 'typing'
  let isResending = false
  let errorMessage = ''
  const waitingSeconds = Number(persistent[keys.wait]) || 0
  let elapsedSeconds = 0

  const checkCode = (typedCode: string) => {
    if (state !== 'typing') return
    if (toStoredCode(typedCode) !== persistent[keys.code]) {
      state = 'wrong'
      reloadScreen(2000)
      return redrawScreen()
    }
    state = 'right'
    persistent[keys.isVerified] = true
    // Opening the next screen also stores it. Do this before clearing the code, so that the user can continue if the app closes
    // in the meantime.
    openNextInstallScreen()
    persistent[keys.wait] = ''
    persistent[keys.code] = ''
    redrawScreen()
  }

  const requestAnotherCode = async () => {
    isResending = true
    redrawScreen()
    const { code, wait } = await resend(persistent[keys.contact])
    if (code === codeResentCode) {
      // The user has to wait longer after each request.
      persistent[keys.wait] = String(waitingSeconds + Number(wait))
      return reloadScreen(100)
    }
    errorMessage = messageForCode(code)
    redrawScreen()
    reloadScreen(2000)
  }

  const startTimer = () => {
    const startedAt = performance.now()
    const timer = setInterval(() => {
      // Don't count the ticks: the timer may pause while the user looks for the code in another app.
      elapsedSeconds = Math.round((performance.now() - startedAt) / 1000)
      if (elapsedSeconds > waitingSeconds) clearInterval(timer)
      redrawScreen()
    }, 1000)
  }

  const editContact = () => {
    // Stores the next screen first. Otherwise, if the app closed in between, this screen would open again without a code.
    void openAndStoreInstallScreen(screens.entry, 1000)
    persistent[keys.wait] = ''
    persistent[keys.contact] = ''
    persistent[keys.code] = ''
    state = 'edited'
    redrawScreen()
  }

  const resendRow = () => html`
    <div id="Renvoyer${ids.resend}progressBar" class="resend">
      ${
        elapsedSeconds > waitingSeconds
          ? button(texts().resend, requestAnotherCode, {
              id: `instalRenvoyer${ids.resend}url`,
              kind: 'secondary',
              hidden: isResending,
            })
          : html`<p id="instalRenvoyer${ids.resend}txt">${texts().resend}</p>`
      }
      ${progressBar(elapsedSeconds, waitingSeconds, texts().resend)}
    </div>`

  const codeField = () => {
    const label = Lang_txt_G[txtG.verificationCode]
    return html`<div @focusin=${clearField}>${codeInput({ id: ids.code, length: 4, label, onComplete: checkCode })}</div>`
  }

  return defineScreen({
    window: 'whole',
    section: logSection.installation,
    guards: [requireCurrentInstallStep],
    view: () => html`
      ${pageHeader(Lang_txt_G[txtG.verificationCode])}
      <button type="button" id=${ids.edit} class="contact" @click=${tapHandler(editContact)}>
        ${icon(iconName)}
        <bdi id=${ids.contact}>${state === 'edited' ? texts().edited : persistent[keys.contact]}</bdi>
        ${icon('pencil', 20)}
      </button>
      <p class="code_prompt">${Lang_txt_G[txtG.enterCode]}</p>
      ${state === 'wrong' ? notice(Lang_txt_G[txtG.wrongCode], 'red', { id: `${ids.code}MsgEror` }) : codeField()}
      ${errorMessage && notice(errorMessage, 'red', { id: `txtdetection${ids.resend}` })}
      ${state === 'right' ? nothing : resendRow()}
      ${button(Lang_txt_G[txtG.cancel], () => restartInstallation(1000), { id: 'btn_anullinstalation', kind: 'quiet' })}`,
    onFirstRender: () => {
      startInstallTimeout()
      startTimer()
    },
  })
}

// ---- The four screens ----

export const phoneEntryScreen = entryScreen(phone)
export const phoneCodeScreen = codeScreen(phone)
export const mailEntryScreen = entryScreen(mail)
export const mailCodeScreen = codeScreen(mail)
