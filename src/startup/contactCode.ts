// The screens where the user enters the code that was sent by SMS or e-mail during the installation.
import { html, nothing } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import { Function_Lang_CODEERROR } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { isLeaving, reloadScreen } from '../core/navigation'
import { defineScreen, draw, requireInstallStep } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, codeInput, icon, notice, progressBar, showPressedThen } from '../core/ui'
import { codeResentCode } from '../core/wire/install'
import {
  type ContactStep,
  cancelInstallButton,
  contactScreenDefaults,
  mailStep,
  openInstallScreen,
  openNextStep,
  phoneStep,
} from './contactSteps'
import { stepHeader } from './stepHeader'

const contactCodeScreen = (step: ContactStep) => {
  const { keys, texts, ids } = step
  let state: 'typing' | 'right' | 'wrong' | 'edited' = 'typing'
  let isResending = false
  let errorMessage = ''
  /** Seconds since the first tick of the timer. */
  let elapsedSeconds = -1

  /** Seconds until the user can request another code. */
  const waitingSeconds = () => Number(persistent[keys.wait]) || 0

  // ---- Checking the code ----

  const checkCode = (typedCode: string) => {
    if (state !== 'typing' || isLeaving()) return
    if (step.toStoredCode(typedCode) !== persistent[keys.code]) {
      state = 'wrong'
      // The reloaded screen then moves the focus to the field.
      history.replaceState({ wrong: true }, '')
      reloadScreen(2000)
      return draw()
    }
    state = 'right'
    persistent[keys.state] = 'ON'
    // Store the next step before clearing the code. If the phone ended the app in between, the code couldn't be checked again.
    openNextStep()
    persistent[keys.wait] = ''
    persistent[keys.code] = ''
    draw()
  }

  /** Clears the field when it gets the focus, because users retype a code instead of correcting it. */
  const clearField = ({ target }: Event) => {
    const input = target as HTMLInputElement
    input.value = ''
    input.dispatchEvent(new Event('input'))
  }

  // ---- Requesting another code ----

  const resend = async () => {
    isResending = true
    draw()
    const { code, wait } = await step.resend(persistent[keys.contact])
    if (code === codeResentCode) {
      persistent[keys.wait] = String(waitingSeconds() + Number(wait))
      return reloadScreen(100)
    }
    errorMessage = Function_Lang_CODEERROR(code)
    draw()
    reloadScreen(2000)
  }

  const startTimer = () => {
    const startedAt = performance.now()
    const timer = setInterval(() => {
      // While the screen is closing, the stored wait may already be cleared.
      if (isLeaving()) return
      // Don't count the ticks: the timer may pause while the user looks for the code in another app.
      elapsedSeconds = Math.round((performance.now() - startedAt) / 1000) - 1
      if (elapsedSeconds >= waitingSeconds()) clearInterval(timer)
      draw()
    }, 1000)
  }

  // ---- Changing the phone number or e-mail address ----

  const editContact = () =>
    setTimeout(() => {
      openInstallScreen(step.screens.entry, 1000)
      persistent[keys.wait] = ''
      persistent[keys.contact] = ''
      persistent[keys.code] = ''
      if (step.stateAfterEdit) persistent[keys.state] = step.stateAfterEdit
      state = 'edited'
      draw()
    }, 400)

  // ---- The view ----

  const resendRow = () => html`
    <div id="Renvoyer${ids.channel}progressBar" class="resend">
      ${
        elapsedSeconds < waitingSeconds()
          ? html`<p id="instalRenvoyer${ids.channel}txt">${texts().resend}</p>`
          : button(texts().resend, resend, {
              id: `instalRenvoyer${ids.channel}url`,
              kind: 'secondary',
              hidden: isResending,
            })
      }
      ${progressBar(Math.max(elapsedSeconds, 0), waitingSeconds(), texts().resend)}
    </div>`

  const codeField = () => {
    const label = Lang_txt_G[txtG.verificationCode]
    return html`<div @focusin=${clearField}>${codeInput({ id: ids.code, length: 4, label, onComplete: checkCode })}</div>`
  }

  return defineScreen({
    ...contactScreenDefaults,
    guards: [requireInstallStep],
    view: () => html`
      ${stepHeader('shield', Lang_txt_G[txtG.verificationCode])}
      <button type="button" id=${ids.edit} class="contact" @click=${showPressedThen(editContact)}>
        ${icon(step.icon)}
        <bdi id=${ids.contact}>${state === 'edited' ? texts().edited : persistent[keys.contact]}</bdi>
        ${icon('pencil', 20)}
      </button>
      <p class="code_prompt">${Lang_txt_G[txtG.enterCode]}</p>
      ${state === 'wrong' ? notice(Lang_txt_G[txtG.wrongCode], 'red', { id: `${ids.code}MsgEror` }) : codeField()}
      ${errorMessage && notice(errorMessage, 'red', { id: `txtdetection${ids.channel}` })}
      ${state === 'right' ? nothing : resendRow()}
      ${cancelInstallButton()}`,
    onFirstRender: () => {
      contactScreenDefaults.onFirstRender()
      const isAfterWrongCode = history.state?.wrong
      history.replaceState(null, '')
      // Wait until the screen is visible: a hidden field can't get the focus.
      if (isAfterWrongCode) requestAnimationFrame(() => document.getElementById(ids.code)?.focus())
      startTimer()
    },
  })
}

export const phoneCodeScreen = contactCodeScreen(phoneStep)
export const mailCodeScreen = contactCodeScreen(mailStep)
