// Transfers the account to another user, who is found by their phone number. This can't be undone.
import { html } from 'lit-html'
import { leaveAccount } from '../core/account/signInState'
import { removeOwnDialCode } from '../core/formats/phoneNumbers'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { redrawScreen } from '../core/screen'
import { field, notice } from '../core/ui'
import { transferAccountRequest } from '../core/wire/settings'
import { saveButton, saveSettings } from './saveSettings'
import { defineSettingsScreen, requireAdmin, settingsHeader } from './settingsScreen'

let phone = ''

const transferAccount = async () => {
  await saveSettings(transferAccountRequest, () => ({ phone }))
  leaveAccount()
}

export default defineSettingsScreen({
  guards: [requireAdmin],
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.transferAccount])}
    ${notice(Lang_txt_G[txtG.transferIsFinal], 'orange', { title: Lang_txt_G[txtG.transferWarning] })}
    ${field({
      id: 'idtele',
      label: Lang_txt_G[txtG.phoneNumber],
      icon: 'phone',
      inputmode: 'tel',
      value: phone,
      onInput: typed => {
        phone = removeOwnDialCode(typed)
        redrawScreen()
      },
    })}
    ${saveButton(transferAccount, Lang_txt_G[txtG.saveAndLogOut])}`,
})
