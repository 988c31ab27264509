// The screens where the user enters a phone number or an e-mail address during the installation.
import { html, nothing } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { pressEffectMs, reloadScreen } from '../core/navigation'
import { discardUnsavedInput, markInputAsSaved } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen, requireCurrentInstallStep } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { button, field, icon, lineBreaksToHtml, notice, spinner, tapHandlerWithPressEffect } from '../core/ui'
import { privacyNotice } from '../core/ui/legal'
import { verificationSettingsCodec } from '../core/wire/install'
import { cancelInstallButton } from './cancelInstallButton'
import { type ContactStep, contactScreenDefaults, mailStep, phoneStep } from './contactSteps'
import { installStepHeader } from './installStepHeader'
import { openAndStoreInstallScreen, openNextInstallScreen } from './installSteps'
import { skipCompletedVerification } from './skipCompletedVerification'

const contactEntryScreen = (step: ContactStep) => {
  const { keys, texts, ids } = step
  const { sent, unchecked, unblocked, notSent, blockedForNow } = step.responseCodes
  /** With any of these codes, the contact can be used. The country's settings say whether it also has to be verified. */
  const acceptedCodes = [sent, unchecked, unblocked, notSent]
  let contact = ''
  /** While the state is `pressed`, a button shows its press effect, and other taps are ignored. */
  let state: 'typing' | 'pressed' | 'sending' = 'typing'
  let errorMessage = ''

  // ---- Sending the contact ----

  const showRefusal = (code: string, availableAt: string) => {
    const isTemporary = code === blockedForNow
    // The user can't correct a hidden field, so the reloaded screen shows an empty one instead.
    if (step.hidesFieldWhenComplete) discardUnsavedInput()
    const reason = messageForCode(code)
    errorMessage = isTemporary ? [reason, Lang_txt_G[txtG.availableAfter], availableAt].join('\n') : reason
    reloadScreen(isTemporary ? 5000 : 2000)
    redrawScreen()
  }

  const send = async () => {
    state = 'sending'
    redrawScreen()
    // The user may change the field before there is a response.
    const sentContact = contact
    const { code, sentCodeOrBlockEnd, wait } = await step.send(sentContact)
    // If the contact is blocked for now, `sentCodeOrBlockEnd` is the time when it can be used again.
    if (!acceptedCodes.includes(code)) return showRefusal(code, sentCodeOrBlockEnd)

    persistent[keys.contact] = sentContact
    persistent[keys.state] = 'OFF'
    markInputAsSaved()
    const settings = verificationSettingsCodec.read(persistent.verificationSettings)
    if (settings[step.verificationSetting]) {
      persistent[keys.wait] = wait
      persistent[keys.code] = step.toStoredCode(sentCodeOrBlockEnd)
      return openAndStoreInstallScreen(step.screens.code)
    }
    persistent[keys.code] = ''
    openNextInstallScreen()
  }

  const edit = () => {
    state = 'typing'
    // Without a complete number, its field is displayed again.
    contact = ''
    redrawScreen()
  }

  // ---- The view ----

  const runOnceAfterPressEffect = (action: () => void) =>
    tapHandlerWithPressEffect(() => {
      if (state !== 'typing') return
      state = 'pressed'
      setTimeout(action, pressEffectMs)
    })

  const buttons = () => [
    button(Lang_txt_G[txtG.confirm], runOnceAfterPressEffect(send), { id: `on_${ids.block}` }),
    step.hidesFieldWhenComplete
      ? button(Lang_txt_G[txtG.editContact], runOnceAfterPressEffect(edit), { id: `off_${ids.block}`, kind: 'quiet' })
      : nothing,
  ]

  const confirmation = () => {
    const isSending = state === 'sending'
    return html`
    <div id="onoff_${ids.block}" class="confirmation">
      ${step.hidesFieldWhenComplete ? html`<p class="contact">${icon(step.icon)} <bdi id="listele_infoTelephone">${contact}</bdi></p>` : nothing}
      <div id="btn_${ids.block}" ?hidden=${isSending}>${buttons()}</div>
      <p id="infoajax" ?hidden=${!isSending || errorMessage !== ''}>${isSending ? spinner() : nothing}</p>
      ${errorMessage && notice(lineBreaksToHtml(errorMessage), 'red', { id: 'msg_sql' })}
    </div>`
  }

  return defineScreen({
    ...contactScreenDefaults,
    guards: [requireCurrentInstallStep, skipCompletedVerification(step.entrySetting, step.verificationSetting)],
    view: () => {
      const isComplete = step.isComplete(contact)
      return html`
      ${installStepHeader(step.icon, texts().title, [texts().requirement, '. ', texts().method])}
      ${field({
        ...step.input,
        id: ids.input,
        label: texts().label,
        hint: [Lang_txt_G[txtG.example], step.example()],
        placeholder: step.example(),
        dir: 'ltr',
        value: contact,
        error: step.findError?.(contact),
        onInput: typed => {
          contact = step.normalize(typed)
          redrawScreen()
        },
        hidden: step.hidesFieldWhenComplete && isComplete,
      })}
      ${isComplete ? confirmation() : nothing}
      ${privacyNotice(texts().dataNotice)}
      ${cancelInstallButton()}`
    },
  })
}

export const phoneEntryScreen = contactEntryScreen(phoneStep)
export const mailEntryScreen = contactEntryScreen(mailStep)
