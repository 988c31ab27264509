// Hands the account over to whoever has another phone number. There is no way back.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { Logout_compte } from '../core/changes'
import { Lang_txt_G } from '../core/langjs'
import { openScreen } from '../core/navigation'
import { field, foot, notice } from '../core/ui'
import { Gistion_G2_Relocate_edit } from '../core/wire/settings'
import { administrator, saveButton, settingsHead, settingsScreen } from './frame'

let phone = ''

const back = () => openScreen('Gistion_page_G2_Supervisors', { in: 'content' })

export default settingsScreen({
  checks: [administrator],
  view: () => html`
    ${settingsHead(Lang_txt_G[227], { back })}
    ${notice(Lang_txt_G[229], 'orange', { title: Lang_txt_G[228] })}
    ${field({
      id: 'idtele',
      label: Lang_txt_G[193],
      icon: 'phone',
      inputmode: 'tel',
      onInput: typed => {
        phone = typed
      },
    })}
    ${
      isGuest()
        ? nothing
        : foot(
            saveButton(Gistion_G2_Relocate_edit, () => ({ phone }), {
              label: Lang_txt_G[230],
              onSaved: () => setTimeout(() => Logout_compte('y'), 400),
            }),
            { id: 'PAGE_edit' },
          )
    }`,
})
