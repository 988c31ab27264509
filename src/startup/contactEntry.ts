// The screen where the user enters a phone number or an e-mail address (the `contact`) during the installation.
import { html, nothing, type TemplateResult } from 'lit-html'
import { logSection } from '../core/console'
import { requireCurrentInstallStep } from '../core/guards'
import { startInstallTimeout } from '../core/installTimeout'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { pressEffectMs, reloadScreen } from '../core/navigation'
import { discardUnsavedInput } from '../core/request/unsavedInput'
import { defineScreen, redrawScreen, type ScreenDefinition } from '../core/screen'
import { button, icon, lineBreaksToHtml, notice, spinner, tapHandlerWithPressEffect } from '../core/ui'
import { privacyNotice } from '../core/ui/legal'
import { type ContactKind, processSentCode, type SentCode } from './contactVerification'
import { skipCompletedVerification } from './installSteps'
import { cancelInstallButton, installStepHeader } from './installStepUi'

interface ContactEntry {
  /** The country's setting that says whether users have to enter this contact. */
  entrySetting: 'requestsPhone' | 'requestsMail'
  texts: () => Record<'title' | 'requirement' | 'method' | 'dataNotice', string>
  /** The end of the buttons' ids. */
  blockId: string
  field: (contact: string, onInput: (contact: string) => void) => TemplateResult
  isComplete: (contact: string) => boolean
  /** Whether plain text replaces the field once the contact is complete, so that the user can check it. */
  hidesFieldWhenComplete: boolean
  send: (contact: string) => Promise<SentCode>
}

export const contactEntryScreen = (kind: ContactKind, entry: ContactEntry): ScreenDefinition => {
  const { texts, blockId, hidesFieldWhenComplete } = entry
  let contact = ''
  /** While the state is `pressed`, a button shows its press effect, and other taps are ignored. */
  let state: 'typing' | 'pressed' | 'sending' | 'refused' = 'typing'
  let errorMessage = ''

  const send = async () => {
    state = 'sending'
    redrawScreen()
    // The user may change the field before there is a response.
    const sentContact = contact
    const refusal = processSentCode(kind, sentContact, await entry.send(sentContact))
    if (!refusal) return
    const { reason, blockedUntil } = refusal
    const isTemporary = blockedUntil !== undefined
    state = 'refused'
    errorMessage = isTemporary ? [reason, Lang_txt_G[txtG.availableAfter], blockedUntil].join('\n') : reason
    redrawScreen()
    // The user can't correct a hidden field, so the reloaded screen shows an empty one instead.
    if (hidesFieldWhenComplete) discardUnsavedInput()
    reloadScreen(isTemporary ? 5000 : 2000)
  }

  const edit = () => {
    state = 'typing'
    // Without a complete number, its field is displayed again.
    contact = ''
    redrawScreen()
  }

  const runOnceAfterPressEffect = (action: () => void) =>
    tapHandlerWithPressEffect(() => {
      if (state !== 'typing') return
      state = 'pressed'
      setTimeout(action, pressEffectMs)
    })

  const buttons = () => [
    button(Lang_txt_G[txtG.confirm], runOnceAfterPressEffect(send), { id: `on_${blockId}` }),
    hidesFieldWhenComplete
      ? button(Lang_txt_G[txtG.editContact], runOnceAfterPressEffect(edit), { id: `off_${blockId}`, kind: 'quiet' })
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
    guards: [requireCurrentInstallStep, skipCompletedVerification(entry.entrySetting, kind.verificationSetting)],
    view: () => html`
      ${installStepHeader(kind.icon, texts().title, [texts().requirement, '. ', texts().method])}
      ${entry.field(contact, onInput)}
      ${entry.isComplete(contact) ? confirmation() : nothing}
      ${privacyNotice(texts().dataNotice)}
      ${cancelInstallButton()}`,
    onFirstRender: startInstallTimeout,
  })
}
