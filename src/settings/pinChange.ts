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
import { redrawScreen } from '../core/screen'
import { buttonWithStatus, codeInput, notice, pageFooter } from '../core/ui'
import { changedCode } from '../core/wire/responseCodes'
import { changePinRequest, wrongCurrentPinCode } from '../core/wire/settings'
import { saveButtonIds, saveSettings } from './loadAndSaveSettings'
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

const saveNewPin = async () => {
  state = 'saving'
  redrawScreen()
  const getValues = () => ({ pins: { current: pins.CurrentPassword, next: pins.NewPassword } })
  const { code } = await saveSettings(changePinRequest, getValues, { otherCodes: [wrongCurrentPinCode] })
  const isChanged = code === changedCode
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
