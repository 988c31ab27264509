// Changes the user's PIN. The servers check the current PIN, because the phone doesn't know it.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { isGuest } from '../core/account'
import { pinLength } from '../core/constants'
import { guestFooter } from '../core/guest'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { pinMismatchText } from '../core/pinMismatchText'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { buttonWithStatus, codeInput, notice, pageFooter } from '../core/ui'
import { changedCode } from '../core/wire/responseCodes'
import { changePinRequest, wrongCurrentPinCode } from '../core/wire/settings'
import {
  defineSettingsScreen,
  requireAdminOrStaff,
  saveButtonIds,
  sendSettingsChange,
  settingsHeader,
} from './settingsScreen'

/** The digits that the user has typed into each field. The keys are the ids of the fields. */
const pins = { CurrentPassword: '', NewPassword: '', RetypePassword: '' }
type PinField = keyof typeof pins

let isSaving = false
/** The servers' response code for the last attempt to change the PIN. Decides which message the screen shows, if any. */
let responseCode = ''
/** The key of the fields. When it changes, lit-html replaces the fields with new ones, which are empty. */
let fieldsKey = 0
/** Whether the repeated PIN differs from the new one. The repeated PIN is then cleared. */
let isMismatch = false

/** Whether all digits of these PINs were typed. */
const isComplete = (...fields: PinField[]) => fields.every(field => pins[field].length === pinLength)

// ---- Saving ----

/**
 * The number of requests that were sent for the current PIN change. Starts at 1 if the screen closed during an earlier change,
 * because the servers may have saved that change.
 */
let sentRequestCount = persistent.pinChangeUser === persistent.userId ? 1 : 0

const countRequest = () => {
  sentRequestCount++
  persistent.pinChangeUser = persistent.userId
}

const resetRequestCount = () => {
  sentRequestCount = 0
  persistent.pinChangeUser = ''
}

/** Asks the servers to replace the current PIN with a new one, and returns the response code. */
const sendPins = (currentPin: string, newPin: string) => {
  const getValues = () => {
    // The values are requested right before each attempt, so this counts the attempts.
    countRequest()
    return { pins: { current: currentPin, next: newPin } }
  }
  return sendSettingsChange(changePinRequest, getValues, { codes: [changedCode, wrongCurrentPinCode] })
}

/** Whether an earlier request may have changed the PIN, although its response was lost. The servers then reject the old PIN. */
const mayBeChangedAlready = (code: string) => code === wrongCurrentPinCode && sentRequestCount > 1

/**
 * Checks whether this is the user's current PIN, by asking the servers to replace it with itself. Returns `changedCode` if it
 * is.
 */
const checkPin = (pin: string) => sendPins(pin, pin)

/** Changes the PIN, and returns the servers' response code. */
const changePin = async (currentPin: string, newPin: string) => {
  let code = await sendPins(currentPin, newPin)
  if (mayBeChangedAlready(code)) code = await checkPin(newPin)
  resetRequestCount()
  return code
}

/** Clears all fields after the PIN was changed. */
const clearAllPins = () => {
  pins.CurrentPassword = ''
  pins.NewPassword = ''
  pins.RetypePassword = ''
  // Replace the fields with new ones, because the old ones would still show the typed digits.
  fieldsKey++
}

/** Clears the current PIN, because it was wrong. The field removes the digits itself when it shows the error. */
const clearCurrentPin = () => {
  pins.CurrentPassword = ''
}

/** Saves the new PIN. Returns no outcome for the save button to display, because the screen shows a message instead. */
const saveNewPin = async () => {
  isSaving = true
  redrawScreen()
  responseCode = await changePin(pins.CurrentPassword, pins.NewPassword)
  isSaving = false
  if (responseCode === changedCode) clearAllPins()
  else clearCurrentPin()
  redrawScreen()
  if (responseCode === wrongCurrentPinCode) document.getElementById('CurrentPassword')?.focus()
  return undefined
}

// ---- The view ----

/** Clears the repeated PIN if it is complete but differs from the new PIN. The field then shows an error. */
const checkRepetition = () => {
  const isTypedTwice = isComplete('NewPassword', 'RetypePassword')
  isMismatch = isTypedTwice && pins.NewPassword !== pins.RetypePassword
  if (isMismatch) pins.RetypePassword = ''
}

/** Stores the typed digits, and hides the message about the last attempt to change the PIN. */
const onPinTyped = (field: PinField, typed: string) => {
  pins[field] = typed
  responseCode = ''
  if (field !== 'CurrentPassword') checkRepetition()
  redrawScreen()
}

/** Returns a heading and a field for a PIN. */
const pinField = (id: PinField, label: string, error?: unknown) => html`
  <h2 class="pin_label">${label}</h2>
  ${codeInput({
    id,
    length: pinLength,
    secret: true,
    label,
    error,
    onInput: typed => onPinTyped(id, typed),
  })}`

/** Returns the fields for the current PIN, and for the new one, which the user types twice. */
const pinFields = () => {
  const wrongPinError = responseCode === wrongCurrentPinCode && messageForCode(wrongCurrentPinCode)
  const mismatchError = isMismatch && pinMismatchText()
  return html`
    ${pinField('CurrentPassword', Lang_txt_G[txtG.currentPin], wrongPinError)}
    ${pinField('NewPassword', Lang_txt_G[txtG.newPin])}
    ${pinField('RetypePassword', Lang_txt_G[txtG.repeatPin], mismatchError)}`
}

/**
 * Returns the save button once the user has typed the current PIN, and the new one twice. Guests are invited to create
 * an account instead.
 */
const footer = () => {
  if (!isComplete('CurrentPassword', 'NewPassword', 'RetypePassword')) return nothing
  if (isGuest()) return guestFooter()
  const saveButton = buttonWithStatus(Lang_txt_G[txtG.saveChanges], saveNewPin, {
    ...saveButtonIds,
    icon: 'check',
  })
  return pageFooter(saveButton, { id: 'PAGE_edit' })
}

export default defineSettingsScreen({
  guards: [requireAdminOrStaff],
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.accountProtection])}
    ${notice(Lang_txt_G[txtG.choosePin], 'teal', { title: Lang_txt_G[txtG.changePin] })}
    <div ?inert=${isSaving}>${keyed(fieldsKey, pinFields())}</div>
    ${responseCode === changedCode ? notice(messageForCode(changedCode), 'green', { id: 'txt_msg' }) : nothing}
    ${footer()}`,
})

// Exported under the name that the platform's documentation uses.
export { saveNewPin as function_edit_info }
