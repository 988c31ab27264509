// Changes the user's PIN. Only the servers know the current one, so they check it.
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import { isGuest } from '../core/account'
import { Divor_maxpin } from '../core/constants'
import { guestFooter } from '../core/guest'
import { Lang_txt_G } from '../core/langjs'
import { Function_Lang_CODEERROR } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { pinMismatchText } from '../core/pinMismatchText'
import { draw } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { codeInput, notice, outcomeButton, pageFooter } from '../core/ui'
import { changedCode } from '../core/wire/responseCodes'
import { Gistion_G1_AccountProtection_edit, wrongCurrentPinCode } from '../core/wire/settings'
import { requireAdminOrStaff, saveButtonIds, sendChange, settingsHeader, settingsScreen } from './settingsScreen'

/** What the user has typed, by the ids of the fields. */
const pins = { CurrentPassword: '', NewPassword: '', RetypePassword: '' }
type PinField = keyof typeof pins

let isSaving = false
/** The code of the last response. Cleared when the user types again. */
let responseCode = ''
/** How often the PIN was changed. Each time, the fields are created anew, because they keep the typed digits. */
let changeCount = 0
/** True if the new PIN and its repetition were different. The repetition is then cleared. */
let isMismatch = false

const isComplete = (...fields: PinField[]) => fields.every(field => pins[field].length === Divor_maxpin)

// ---- Saving ----

/**
 * How many attempts were made since the PIN was last known. The phone stores that there was one, because the app may end
 * before the response arrives.
 */
let attemptCount = persistent.pinChangeUser === persistent.userId ? 1 : 0

/** Sends the new PIN and returns the code of the response. */
const sendPins = (current: string, next: string) => {
  const getValues = () => {
    attemptCount++
    persistent.pinChangeUser = persistent.userId
    return { pins: { current, next } }
  }
  return sendChange(Gistion_G1_AccountProtection_edit, getValues, {
    codes: [changedCode, wrongCurrentPinCode],
    ...saveButtonIds,
  })
}

const changePin = async (current: string, next: string) => {
  const code = await sendPins(current, next)
  // If the response to an earlier attempt was lost, the PIN may already be the new one. Try that as the current PIN.
  const mayBeChanged = code === wrongCurrentPinCode && attemptCount > 1
  return mayBeChanged ? sendPins(next, next) : code
}

const function_edit_info = async () => {
  isSaving = true
  draw()
  responseCode = await changePin(pins.CurrentPassword, pins.NewPassword)
  attemptCount = 0
  persistent.pinChangeUser = ''
  isSaving = false
  pins.CurrentPassword = ''
  if (responseCode === changedCode) {
    pins.NewPassword = ''
    pins.RetypePassword = ''
    changeCount++
  }
  draw()
  if (responseCode === wrongCurrentPinCode) document.getElementById('CurrentPassword')?.focus()
  // The screen displays the result by itself, not in the button.
  return undefined
}

// ---- The view ----

const onPinTyped = (field: PinField, typed: string) => {
  pins[field] = typed
  responseCode = ''
  if (field !== 'CurrentPassword') {
    isMismatch = isComplete('NewPassword', 'RetypePassword') && pins.NewPassword !== pins.RetypePassword
    if (isMismatch) pins.RetypePassword = ''
  }
  draw()
}

const pinField = (id: PinField, label: string, error?: unknown) => html`
  <h2 class="pin_label">${label}</h2>
  ${codeInput({
    id,
    length: Divor_maxpin,
    secret: true,
    label,
    error,
    onInput: typed => onPinTyped(id, typed),
  })}`

const pinFields = () => {
  const wrongPinError = responseCode === wrongCurrentPinCode && Function_Lang_CODEERROR(wrongCurrentPinCode)
  const mismatchError = isMismatch && pinMismatchText()
  return html`
    ${pinField('CurrentPassword', Lang_txt_G[txtG.currentPin], wrongPinError)}
    ${pinField('NewPassword', Lang_txt_G[txtG.newPin])}
    ${pinField('RetypePassword', Lang_txt_G[txtG.repeatPin], mismatchError)}`
}

const footer = () => {
  const isReady = responseCode === '' && isComplete('CurrentPassword', 'NewPassword', 'RetypePassword')
  if (!isReady) return nothing
  if (isGuest()) return guestFooter()
  const saveButton = outcomeButton(Lang_txt_G[txtG.saveChanges], function_edit_info, {
    ...saveButtonIds,
    icon: 'check',
  })
  return pageFooter(saveButton, { id: 'PAGE_edit' })
}

export default settingsScreen({
  guards: [requireAdminOrStaff],
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.accountProtection])}
    ${notice(Lang_txt_G[txtG.choosePin], 'teal', { title: Lang_txt_G[txtG.changePin] })}
    <div ?inert=${isSaving}>${keyed(changeCount, pinFields())}</div>
    ${responseCode === changedCode ? notice(Function_Lang_CODEERROR(changedCode), 'green', { id: 'txt_msg' }) : nothing}
    ${footer()}`,
})
