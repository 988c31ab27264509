// Where a person types the code that their phone or their mailbox has received.
import { html, nothing } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import { Function_Lang_CODEERROR } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { isLeaving, reloadScreen } from '../core/navigation'
import { draw, requireInstallStep, screen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, codeInput, icon, notice, progress, showPressedThen } from '../core/ui'
import { codeResentCode } from '../core/wire/install'
import { cancelInstallButton, contactScreenDefaults, goOn, mailStep, openStep, phoneStep, type Step } from './contacts'
import { stepHead } from './stepHead'

const code = (step: Step) => {
  const { keys, texts, ids } = step
  let waited = -1
  let state: 'typing' | 'right' | 'wrong' | 'changed' = 'typing'
  let asking = false
  let message = ''

  const wait = () => Number(persistent[keys.wait]) || 0

  const check = (typed: string) => {
    if (state !== 'typing' || isLeaving()) return
    if (step.toStored(typed) !== persistent[keys.code]) {
      state = 'wrong'
      history.replaceState({ wrong: true }, '')
      reloadScreen(2000)
      return draw()
    }
    state = 'right'
    persistent[keys.state] = 'ON'
    // A phone that ended here without the code would never know it again, so the next step is on record first.
    goOn()
    persistent[keys.wait] = ''
    persistent[keys.code] = ''
    draw()
  }

  const change = () =>
    setTimeout(() => {
      openStep(step.screens.entry, 1000)
      persistent[keys.wait] = ''
      persistent[keys.contact] = ''
      persistent[keys.code] = ''
      if (step.stateAfterChange) persistent[keys.state] = step.stateAfterChange
      state = 'changed'
      draw()
    }, 400)

  const resend = async () => {
    asking = true
    draw()
    const reply = await step.resend(persistent[keys.contact])
    if (reply.code === codeResentCode) {
      persistent[keys.wait] = String(wait() + Number(reply.wait))
      return reloadScreen(100)
    }
    message = Function_Lang_CODEERROR(reply.code)
    draw()
    reloadScreen(2000)
  }

  /** A code is typed anew, never mended. */
  const empty = ({ target }: Event) => {
    const input = target as HTMLInputElement
    input.value = ''
    input.dispatchEvent(new Event('input'))
  }

  const resendRow = () => html`
    <div id="Renvoyer${ids.way}progressBar" class="resend">
      ${
        waited < wait()
          ? html`<p id="instalRenvoyer${ids.way}txt">${texts().resend}</p>`
          : button(texts().resend, resend, {
              id: `instalRenvoyer${ids.way}url`,
              kind: 'secondary',
              hidden: asking,
            })
      }
      ${progress(Math.max(waited, 0), wait(), texts().resend)}
    </div>`

  return screen({
    ...contactScreenDefaults,
    guards: [requireInstallStep],
    view: () => html`
      ${stepHead('shield', Lang_txt_G[txtG.verificationCode])}
      <button type="button" id=${ids.change} class="contact" @click=${showPressedThen(change)}>
        ${icon(step.icon)}
        <bdi id=${ids.shown}>${state === 'changed' ? texts().changed : persistent[keys.contact]}</bdi>
        ${icon('pencil', 20)}
      </button>
      <p class="code_prompt">${Lang_txt_G[txtG.enterCode]}</p>
      ${
        state === 'wrong'
          ? notice(Lang_txt_G[txtG.wrongCode], 'red', { id: `${ids.code}MsgEror` })
          : html`<div @focusin=${empty}>${codeInput({ id: ids.code, length: 4, label: Lang_txt_G[txtG.verificationCode], onComplete: check })}</div>`
      }
      ${message && notice(message, 'red', { id: `txtdetection${ids.way}` })}
      ${state === 'right' ? nothing : resendRow()}
      ${cancelInstallButton()}`,
    bind: () => {
      contactScreenDefaults.bind()
      // Whoever mistyped the code goes on typing, once the screen can be seen.
      if (history.state?.wrong) requestAnimationFrame(() => document.getElementById(ids.code)?.focus())
      history.replaceState(null, '')
      const began = performance.now()
      const timer = setInterval(() => {
        // It would show the emptied stores.
        if (isLeaving()) return
        // It may have stood still while the person looked for the code in another app.
        waited = Math.round((performance.now() - began) / 1000) - 1
        if (waited >= wait()) clearInterval(timer)
        draw()
      }, 1000)
    },
  })
}

export const phoneCodeScreen = code(phoneStep)
export const mailCodeScreen = code(mailStep)
