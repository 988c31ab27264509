// A new PIN for the signed-in person. Only the server knows the one in use.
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
import { requireStaffRole, saveButtonIds, sendChange, settingsHead, settingsScreen } from './settingsScreen'

const pins = { CurrentPassword: '', NewPassword: '', RetypePassword: '' }
let sending = false
/** It stays until the person types again. */
let answer = ''
/** Every new one is typed into empty boxes. */
let changes = 0
/** The new code was typed in two ways: its second box starts over. */
let differs = false

const isWhole = (...names: (keyof typeof pins)[]) => names.every(name => pins[name].length === Divor_maxpin)
const isReady = () => isWhole('CurrentPassword', 'NewPassword', 'RetypePassword')

/** Those without an answer: one may have been made before this screen opened, or before the phone ended the app. */
let attempts = persistent.pinChangeUser === persistent.userId ? 1 : 0

const function_edit_info = async () => {
  const { CurrentPassword, NewPassword: next } = pins
  const change = (current: string) => {
    const values = () => {
      attempts++
      persistent.pinChangeUser = persistent.userId
      return { pins: { current, next } }
    }
    return sendChange(Gistion_G1_AccountProtection_edit, values, {
      codes: [changedCode, wrongCurrentPinCode],
      ...saveButtonIds,
    })
  }
  sending = true
  draw()
  answer = await change(CurrentPassword)
  // An attempt whose answer got lost may have changed it: whoever went on with the old code would be locked out.
  if (answer === wrongCurrentPinCode && attempts > 1) answer = await change(next)
  attempts = 0
  persistent.pinChangeUser = ''
  sending = false
  pins.CurrentPassword = ''
  if (answer === changedCode) {
    Object.assign(pins, { NewPassword: '', RetypePassword: '' })
    changes++
  }
  draw()
  if (answer === wrongCurrentPinCode) document.getElementById('CurrentPassword')?.focus()
  return undefined
}

const type = (id: keyof typeof pins) => (code: string) => {
  pins[id] = code
  answer = ''
  if (id !== 'CurrentPassword') {
    differs = isWhole('NewPassword', 'RetypePassword') && pins.NewPassword !== pins.RetypePassword
    if (differs) pins.RetypePassword = ''
  }
  draw()
}

const entry = (id: keyof typeof pins, label: string, error?: unknown) => html`
  <h2 class="pin_label">${label}</h2>
  ${codeInput({
    id,
    length: Divor_maxpin,
    secret: true,
    label,
    error,
    onInput: type(id),
  })}`

const entries = () => html`
  ${entry('CurrentPassword', Lang_txt_G[txtG.currentPin], answer === wrongCurrentPinCode && Function_Lang_CODEERROR(wrongCurrentPinCode))}
  ${entry('NewPassword', Lang_txt_G[txtG.newPin])}
  ${entry('RetypePassword', Lang_txt_G[txtG.repeatPin], differs && pinMismatchText())}`

const action = () => {
  if (answer || !isReady()) return nothing
  if (isGuest()) return guestFooter()
  return pageFooter(
    outcomeButton(Lang_txt_G[txtG.saveChanges], function_edit_info, { ...saveButtonIds, icon: 'check' }),
    {
      id: 'PAGE_edit',
    },
  )
}

export default settingsScreen({
  guards: [requireStaffRole],
  view: () => html`
    ${settingsHead(Lang_txt_G[txtG.accountProtection])}
    ${notice(Lang_txt_G[txtG.choosePin], 'teal', { title: Lang_txt_G[txtG.changePin] })}
    <div ?inert=${sending}>${keyed(changes, entries())}</div>
    ${answer === changedCode ? notice(Function_Lang_CODEERROR(changedCode), 'green', { id: 'txt_msg' }) : nothing}
    ${action()}`,
})
