// Hands the account over to whoever has another phone number. There is no way back.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { removeDialCode, tooShortHint } from '../core/formats/phoneNumbers'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { reloadScreen } from '../core/navigation'
import { leaveAfterOwnerChange } from '../core/request/logouts'
import { draw } from '../core/screen'
import { shell } from '../core/shell'
import { persistent } from '../core/storage/stores'
import { field, notice, pageFooter } from '../core/ui'
import { Gistion_G2_Relocate_edit } from '../core/wire/settings'
import { requireAdmin, saveButton, settingsHead, settingsScreen } from './settingsScreen'

const refusal = {
  fr: 'Le compte n’a pas été transféré. Vérifiez le numéro de téléphone.',
  ar: 'لم يتم نقل الحساب. تحقق من رقم الهاتف.',
  en: 'The account wasn’t transferred. Check the phone number.',
}

/** The screen starts over when the servers refuse, and says why. */
const refused = history.state?.refused === true
if (refused) history.replaceState(null, '')

const startOver = () => {
  persistent.flashMessage = ''
  history.replaceState({ refused: true }, '')
  reloadScreen()
}

let phone = ''

/** The servers often tell that the account has changed before they answer. */
const screenParams = () => {
  shell().isTransferringAccount = true
  return { phone }
}
window.addEventListener('pagehide', () => {
  shell().isTransferringAccount = false
})

export default settingsScreen({
  guards: [requireAdmin],
  view: () => html`
    ${settingsHead(Lang_txt_G[txtG.transferAccount])}
    ${notice(Lang_txt_G[txtG.transferIsFinal], 'orange', { title: Lang_txt_G[txtG.transferWarning] })}
    ${field({
      id: 'idtele',
      label: Lang_txt_G[txtG.phoneNumber],
      icon: 'phone',
      inputmode: 'tel',
      value: phone,
      hint: tooShortHint(phone),
      error: refused && localized(refusal),
      onInput: typed => {
        phone = removeDialCode(typed)
        draw()
      },
    })}
    ${
      isGuest()
        ? nothing
        : pageFooter(
            saveButton(Gistion_G2_Relocate_edit, send => send(screenParams), {
              label: Lang_txt_G[txtG.saveAndLogOut],
              onSaved: () => setTimeout(leaveAfterOwnerChange, 400),
              giveUp: startOver,
            }),
            { id: 'PAGE_edit' },
          )
    }`,
})
