// Changes the user's PIN. The servers check the current PIN, because the phone doesn't know it.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { pinLength } from '../core/constants'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { pinMismatchText } from '../core/pinMismatchText'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { buttonWithStatus, codeInput, notice, pageFooter } from '../core/ui'
import { changedCode } from '../core/wire/responseCodes'
import { changePinRequest, wrongCurrentPinCode } from '../core/wire/settings'
import { saveButtonIds, settingsChangeOptions } from './loadAndSaveSettings'
import { defineSettingsScreen, requireAdminOrStaff, settingsHeader } from './settingsScreen'

/** The typed digits, by the id of their field. A field that shows an error removes its digits itself. */
const pins = { CurrentPassword: '', NewPassword: '', RetypePassword: '' }
type PinField = keyof typeof pins

/** `mismatch` means that the user has repeated the new PIN differently. */
let state: 'typing' | 'mismatch' | 'saving' | 'wrongCurrentPin' | 'changed' = 'typing'
/** When this key changes, lit-html replaces the fields with new ones, which are empty. */
let fieldsKey = 0

const isComplete = (...fields: PinField[]) => fields.every(field => pins[field].length === pinLength)

// ---- Typing ----

const onPinTyped = (field: PinField, typed: string) => {
  pins[field] = typed
  if (field !== 'CurrentPassword') {
    const isMismatch = isComplete('NewPassword', 'RetypePassword') && pins.NewPassword !== pins.RetypePassword
    if (isMismatch) pins.RetypePassword = ''
    state = isMismatch ? 'mismatch' : 'typing'
  } else if (state !== 'mismatch') {
    // Hide the message about the last attempt.
    state = 'typing'
  }
  redrawScreen()
}

const pinField = (id: PinField, label: string, error?: unknown) => html`
  <h2 class="pin_label">${label}</h2>
  ${codeInput({ id, length: pinLength, secret: true, label, error, onInput: typed => onPinTyped(id, typed) })}`

const pinFields = () => {
  const wrongPinError = state === 'wrongCurrentPin' && messageForCode(wrongCurrentPinCode)
  const mismatchError = state === 'mismatch' && pinMismatchText()
  return html`
    ${pinField('CurrentPassword', Lang_txt_G[txtG.currentPin], wrongPinError)}
    ${pinField('NewPassword', Lang_txt_G[txtG.newPin])}
    ${pinField('RetypePassword', Lang_txt_G[txtG.repeatPin], mismatchError)}`
}

// ---- Saving ----

/**
 * Returns whether the PIN was changed. If not, the current PIN is wrong. If the response to an earlier request was lost, the
 * servers may already have the new PIN, and reject the old one. But they let the new one be replaced with itself:
 *
 *   The request               The response
 *   changes 1111 to 2222      is lost
 *   changes 1111 to 2222      rejects 1111
 *   changes 2222 to 2222      confirms 2222
 */
const sendNewPin = async (currentPin: string, newPin: string) => {
  const send = (current: string, mayBeSaved: boolean) =>
    sendRequest(changePinRequest, () => ({ pins: { current, next: newPin } }), {
      ...settingsChangeOptions({ otherCodes: [wrongCurrentPinCode] }),
      mayBeSaved,
    })
  const mayBeChangedEarlier = persistent.pinChangeUser === persistent.userId
  // Stays stored until it's clear whether the PIN was changed, even if the user leaves the screen.
  persistent.pinChangeUser = persistent.userId
  const { code, mayBeSaved } = await send(currentPin, mayBeChangedEarlier)
  let isChanged = code === changedCode
  if (!isChanged && mayBeSaved) isChanged = (await send(newPin, true)).code === changedCode
  // If both PINs are rejected, an earlier request may have saved another one, which the user may still enter.
  if (isChanged || !mayBeSaved) persistent.pinChangeUser = ''
  return isChanged
}

const saveNewPin = async () => {
  state = 'saving'
  redrawScreen()
  const isChanged = await sendNewPin(pins.CurrentPassword, pins.NewPassword)
  state = isChanged ? 'changed' : 'wrongCurrentPin'
  pins.CurrentPassword = ''
  if (isChanged) {
    pins.NewPassword = ''
    pins.RetypePassword = ''
    fieldsKey++
  }
  redrawScreen()
  if (!isChanged) document.getElementById('CurrentPassword')?.focus()
  // The save button displays no outcome, because the screen shows a message instead.
  return undefined
}

const footer = () => {
  if (!isComplete('CurrentPassword', 'NewPassword', 'RetypePassword')) return nothing
  if (isGuest()) return guestFooter()
  const saveButton = buttonWithStatus(Lang_txt_G[txtG.saveChanges], saveNewPin, { ...saveButtonIds, icon: 'check' })
  return pageFooter(saveButton, { id: 'PAGE_edit' })
}

export default defineSettingsScreen({
  guards: [requireAdminOrStaff],
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.accountProtection])}
    ${notice(Lang_txt_G[txtG.choosePin], 'teal', { title: Lang_txt_G[txtG.changePin] })}
    <div ?inert=${state === 'saving'}>${keyed(fieldsKey, pinFields())}</div>
    ${state === 'changed' ? notice(messageForCode(changedCode), 'green', { id: 'txt_msg' }) : nothing}
    ${footer()}`,
})

// Exported under the name that the platform's documentation uses.
export { saveNewPin as function_edit_info }
