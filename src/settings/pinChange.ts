// Changes the user's PIN. The servers check the current PIN, because the phone doesn't know it.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { guestFooter } from '../core/account/guest'
import { pinLength } from '../core/constants'
import { Lang_txt_G } from '../core/langjs'
import { messageForCode } from '../core/langjs/codes'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { redrawScreen } from '../core/screen'
import { codeInput, notice } from '../core/ui'
import { changedCode } from '../core/wire/responseCodes'
import { changePinRequest, wrongCurrentPinCode } from '../core/wire/settings'
import { saveButton, saveSettings } from './saveSettings'
import { defineSettingsScreen, requireAdminOrStaff, settingsHeader } from './settingsScreen'

/** The typed digits, by the id of their field. */
const pins = { CurrentPassword: '', NewPassword: '', RetypePassword: '' }

/** The servers' response to the change, until the screen reloads. */
let responseCode = ''

const pinField = (id: keyof typeof pins, label: string, error?: unknown) => html`
  <h2 class="pin_label">${label}</h2>
  ${codeInput({
    id,
    length: pinLength,
    secret: true,
    label,
    error,
    onInput: typed => {
      pins[id] = typed
      redrawScreen()
    },
  })}`

const saveNewPin = async () => {
  const getValues = () => ({ pins: { current: pins.CurrentPassword, next: pins.NewPassword } })
  const { code } = await saveSettings(changePinRequest, getValues, [wrongCurrentPinCode])
  responseCode = code
  redrawScreen()
  reloadScreen(1500)
}

const footer = () => {
  const areComplete = Object.values(pins).every(pin => pin.length === pinLength)
  if (!areComplete || pins.NewPassword !== pins.RetypePassword || responseCode) return nothing
  return isGuest() ? guestFooter() : saveButton(saveNewPin)
}

export default defineSettingsScreen({
  guards: [requireAdminOrStaff],
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.accountProtection])}
    ${notice(Lang_txt_G[txtG.choosePin], 'teal', { title: Lang_txt_G[txtG.changePin] })}
    ${pinField('CurrentPassword', Lang_txt_G[txtG.currentPin], responseCode === wrongCurrentPinCode && messageForCode(responseCode))}
    ${pinField('NewPassword', Lang_txt_G[txtG.newPin])}
    ${pinField('RetypePassword', Lang_txt_G[txtG.repeatPin])}
    ${responseCode === changedCode ? notice(messageForCode(responseCode), 'green', { id: 'txt_msg' }) : nothing}
    ${footer()}`,
})
