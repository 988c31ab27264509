// Transfers the account to another user, who is found by their phone number. This can't be undone.
import { html } from 'lit-html'
import { leaveAccount } from '../core/account/signInState'
import { removeOwnDialCode } from '../core/formats/phoneNumbers'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { field, notice } from '../core/ui'
import { transferAccountRequest } from '../core/wire/settings'
import { settingsChangeOptions, settingsFooter } from './loadAndSaveSettings'
import { defineSettingsScreen, requireAdmin, settingsHeader } from './settingsScreen'

const refusedText = {
  fr: 'Le compte n’a pas été transféré. Vérifiez le numéro de téléphone.',
  ar: 'لم يتم نقل الحساب. تحقق من رقم الهاتف.',
  en: 'The account wasn’t transferred. Check the phone number.',
}

let phone = ''

/** The number for which the servers have just refused a transfer. The reloaded screen restores it in the field. */
const refusedPhone: string | undefined = history.state?.refusedPhone
if (refusedPhone !== undefined) history.replaceState(null, '')

const reloadWithError = () => {
  history.replaceState({ refusedPhone: phone }, '')
  reloadScreen()
}

const transferAccount = async () => {
  await sendRequest(transferAccountRequest, () => ({ phone }), settingsChangeOptions({ onFailure: reloadWithError }))
  // The delay lets the user see on the button that the account was transferred.
  setTimeout(leaveAccount, 400)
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
      error: phone === refusedPhone && localized(refusedText),
      onInput: typed => {
        phone = removeOwnDialCode(typed)
        redrawScreen()
      },
    })}
    ${settingsFooter(transferAccount, Lang_txt_G[txtG.saveAndLogOut])}`,
})
