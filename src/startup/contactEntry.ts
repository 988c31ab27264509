// The two screens that verify a phone number or an e-mail address (the `contact`) during the installation: on the first one, the
// user enters the contact, and on the second one, the code that was sent to it.
import { html, nothing, type TemplateResult } from 'lit-html'
import { logSection } from '../core/console'
import { deviceField, deviceInfo } from '../core/device/info'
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
import { pressEffectMs, reloadScreen, runWhenPressEffectEnds } from '../core/navigation'
import { deleteUnsavedInput } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import {
  button,
  codeInput,
  type IconName,
  icon,
  lineBreaksToHtml,
  notice,
  progressBar,
  spinner,
  tapHandlerWithPressEffect,
} from '../core/ui'
import { privacyNotice } from '../core/ui/legal'
import {
  codeResentCode,
  type phoneVerificationCodes,
  type sendSmsCodeRequest,
  verificationSettingsCodec,
} from '../core/wire/install'
import type { ScreenName } from '../core/wire/screenNames'
import type { ResponseOf } from '../core/wire/verb'
import { installStepHeader } from './installStepHeader'

export interface ContactKind {
  icon: IconName
  /** Where the values are stored. After `wait` seconds, the user can request another code. */
  keys: {
    contact: 'phoneNumber' | 'email'
    isVerified: 'isPhoneNumberVerified' | 'isEmailVerified'
    code: 'phoneCode' | 'emailCode'
    wait: 'phoneCodeWait' | 'emailCodeWait'
  }
  /** The country's setting that says whether the user has to enter the code. */
  verificationSetting: 'verifiesPhone' | 'verifiesMail'
  entryScreen: ScreenName
  codeScreen: ScreenName
  toStoredCode: (code: string) => string
  responseCodes: Record<keyof typeof phoneVerificationCodes, string>
}

export const contactRequestValues = (contact: string) => ({
  contact,
  language: persistent.language,
  device: deviceInfo(deviceField.id),
})

type SentCode = ResponseOf<typeof sendSmsCodeRequest>

// ---- The contact ----

interface ContactEntry {
  texts: () => Record<'title' | 'requirement' | 'method' | 'dataNotice', string>
  /** The end of the buttons' ids. */
  blockId: string
  field: (contact: string, onInput: (contact: string) => void) => TemplateResult
  isComplete: (contact: string) => boolean
  /** Whether plain text replaces the field once the contact is complete, so that the user can check it. */
  hidesFieldWhenComplete: boolean
  send: (contact: string) => Promise<SentCode>
}

const storeContactAndContinue = (
  { keys, verificationSetting, codeScreen, toStoredCode }: ContactKind,
  contact: string,
  { sentCodeOrBlockEnd, wait }: SentCode,
) => {
  persistent[keys.contact] = contact
  persistent[keys.isVerified] = false
  deleteUnsavedInput()
  const requiresCode = verificationSettingsCodec.read(persistent.verificationSettings)[verificationSetting]
  if (requiresCode) {
    persistent[keys.wait] = wait
    persistent[keys.code] = toStoredCode(sentCodeOrBlockEnd)
    void openAndStoreInstallScreen(codeScreen)
  } else {
    persistent[keys.code] = ''
    openNextInstallScreen()
  }
}

export const contactEntryScreen = (kind: ContactKind, entry: ContactEntry): ScreenDefinition => {
  const { texts, blockId, hidesFieldWhenComplete } = entry
  let contact = ''
  let state: 'typing' | 'sending' | 'refused' = 'typing'
  let errorMessage = ''

  const send = async () => {
    state = 'sending'
    redrawScreen()
    // The user may change the field before there is a response.
    const sentContact = contact
    const response = await entry.send(sentContact)
    const { sent, unchecked, unblocked, notSent, blockedForNow } = kind.responseCodes
    const { code, sentCodeOrBlockEnd } = response
    if ([sent, unchecked, unblocked, notSent].includes(code))
      return storeContactAndContinue(kind, sentContact, response)
    state = 'refused'
    errorMessage = messageForCode(code)
    if (code === blockedForNow) errorMessage += `\n${Lang_txt_G[txtG.availableAfter]}\n${sentCodeOrBlockEnd}`
    redrawScreen()
    // The reloaded screen asks for another contact.
    deleteUnsavedInput()
    reloadScreen(code === blockedForNow ? 5000 : 2000)
  }

  const edit = () => {
    // Without a complete number, its field is displayed again.
    contact = ''
    redrawScreen()
  }

  const tapHandler = (action: () => void) => tapHandlerWithPressEffect(() => runWhenPressEffectEnds(action))

  const buttons = () => [
    button(Lang_txt_G[txtG.confirm], tapHandler(send), { id: `on_${blockId}` }),
    hidesFieldWhenComplete
      ? button(Lang_txt_G[txtG.editContact], tapHandler(edit), { id: `off_${blockId}`, kind: 'quiet' })
      : nothing,
  ]

  const confirmation = () => html`
    <div id="onoff_${blockId}" class="confirmation">
      ${hidesFieldWhenComplete ? html`<p class="contact">${icon(kind.icon)} <bdi id="listele_infoTelephone">${contact}</bdi></p>` : nothing}
      <div id="btn_${blockId}" ?hidden=${state === 'sending' || state === 'refused'}>${buttons()}</div>
      <p id="infoajax" ?hidden=${state !== 'sending'}>${state === 'sending' ? spinner() : nothing}</p>
      ${state === 'refused' ? notice(lineBreaksToHtml(errorMessage), 'red', { id: 'msg_sql' }) : nothing}
    </div>`

  const onInput = (typed: string) => {
    contact = typed
    redrawScreen()
  }

  return defineScreen({
    window: 'whole',
    section: logSection.installation,
    guards: [requireCurrentInstallStep],
    view: () => html`
      ${installStepHeader(kind.icon, texts().title, [texts().requirement, '. ', texts().method])}
      ${entry.field(contact, onInput)}
      ${entry.isComplete(contact) ? confirmation() : nothing}
      ${privacyNotice(texts().dataNotice)}`,
    onFirstRender: startInstallTimeout,
  })
}

// ---- The code ----

interface ContactCode {
  texts: () => Record<'resend' | 'edited', string>
  ids: Record<'edit' | 'contact' | 'code' | 'resend', string>
  resend: (contact: string) => Promise<{ code: string; wait: string }>
}

/** Called when the field gets the focus, because users retype a code instead of correcting it. */
const clearField = ({ target }: Event) => {
  const input = target as HTMLInputElement
  input.value = ''
  // This event updates the boxes that display the digits.
  input.dispatchEvent(new Event('input'))
}

/** After an error, this screen reloads, so that it begins anew, also with the time until the user can request another code. */
export const contactCodeScreen = (
  { icon: iconName, keys, toStoredCode, entryScreen }: ContactKind,
  { texts, ids, resend }: ContactCode,
): ScreenDefinition => {
  let state: 'typing' | 'right' | 'wrong' | 'edited' = 'typing'
  let isResending = false
  let errorMessage = ''
  /** -1 until the timer starts, one second after the screen opens. */
  let elapsedSeconds = -1

  const waitingSeconds = Number(persistent[keys.wait]) || 0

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
      elapsedSeconds = Math.round((performance.now() - startedAt) / 1000) - 1
      if (elapsedSeconds >= waitingSeconds) clearInterval(timer)
      redrawScreen()
    }, 1000)
  }

  const editContact = () =>
    setTimeout(() => {
      // Stores the next screen first. Otherwise, if the app closed in between, this screen would open again without a code.
      openAndStoreInstallScreen(entryScreen, 1000)
      persistent[keys.wait] = ''
      persistent[keys.contact] = ''
      persistent[keys.code] = ''
      state = 'edited'
      redrawScreen()
    }, pressEffectMs)

  const resendRow = () => html`
    <div id="Renvoyer${ids.resend}progressBar" class="resend">
      ${
        elapsedSeconds < waitingSeconds
          ? html`<p id="instalRenvoyer${ids.resend}txt">${texts().resend}</p>`
          : button(texts().resend, requestAnotherCode, {
              id: `instalRenvoyer${ids.resend}url`,
              kind: 'secondary',
              hidden: isResending,
            })
      }
      ${progressBar(Math.max(elapsedSeconds, 0), waitingSeconds, texts().resend)}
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
      ${installStepHeader('shield', Lang_txt_G[txtG.verificationCode])}
      <button type="button" id=${ids.edit} class="contact" @click=${tapHandlerWithPressEffect(editContact)}>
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
