// The steps of the installation on which users enter the code that was sent to their phone number or e-mail address. After an error,
// the screen reloads, so that it begins anew, also with the time until the user can request another code.
import { html, nothing } from 'lit-html'
import { logSection } from '../core/console'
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
import { pressEffectMs, reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, codeInput, icon, notice, pageHeader, progressBar, tapHandlerWithPressEffect } from '../core/ui'
import { codeResentCode, resendEmailCodeRequest, resendSmsCodeRequest } from '../core/wire/install'
import { type ContactKind, contactRequestValues, mail, phone } from './contactEntry'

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

const contactCodeScreen = (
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
      ${pageHeader(Lang_txt_G[txtG.verificationCode])}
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

export const phoneCodeScreen = contactCodeScreen(phone, {
  texts: () => ({ resend: Lang_txt_G[txtG.resendSms], edited: Lang_txt_G[txtG.newPhoneNumber] }),
  ids: { edit: 'Modifierlenumero', contact: 'divtelephone', code: 'infoSms', resend: 'SMS' },
  resend: number => sendRequest(resendSmsCodeRequest, () => contactRequestValues(number), { codes: () => true }),
})

export const mailCodeScreen = contactCodeScreen(mail, {
  texts: () => ({ resend: Lang_txt_G[txtG.resendEmail], edited: Lang_txt_G[txtG.editEmail] }),
  ids: { edit: 'Modifiermail', contact: 'divmail', code: 'infoEmail', resend: 'Email' },
  resend: address =>
    sendRequest(resendEmailCodeRequest, () => ({ ...contactRequestValues(address), sentCode: persistent.emailCode }), {
      codes: () => true,
    }),
})
