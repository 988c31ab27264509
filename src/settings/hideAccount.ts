// Keeps a person off the list of those who use this phone. They are then found by their PIN alone.
import { html, nothing } from 'lit-html'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, waitForNextScreen } from '../core/navigation'
import { ask } from '../core/request/ask'
import { draw } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { card, loadingState, notice, outcomeSwitch } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { changedCode, successCode } from '../core/wire/responseCodes'
import { Gistion_HideAccount_AutoLoding, Gistion_HideAccount_yn } from '../core/wire/settings'
import { settingsHead, settingsScreen, toMenu } from './settingsScreen'

const refusal = {
  fr: 'Ce changement a été refusé. Un compte sans code PIN ne peut pas être masqué.',
  ar: 'رُفض هذا التغيير. لا يمكن إخفاء حساب بدون رمز PIN.',
  en: 'This change was refused. An account without a password can’t be hidden.',
}

let hidden: boolean | undefined
let refused = false

const function_AutoLoding = async () => {
  const reply = await ask(Gistion_HideAccount_AutoLoding, () => ({}), { codes: 'any' })
  hidden = reply.code === successCode ? reply.hidden : undefined
  if (hidden !== undefined) return
  toMenu()
  return waitForNextScreen()
}

const function_Editvalue1 = async () => {
  const wanted = !hidden
  const reply = await ask(Gistion_HideAccount_yn, () => ({ hidden: wanted }), { codes: 'any' })
  refused = reply.code !== changedCode
  if (refused) return outcomes.refused
  hidden = reply.hidden
  return outcomes.done
}

export default settingsScreen({
  guards: [
    () => {
      if (!['', 'n'].includes(persistent.canHideUsers)) return true
      openScreen('Compte_User')
      return false
    },
  ],
  load: function_AutoLoding,
  view: () => html`
    ${settingsHead(Lang_txt_G[txtG.hideAccount], { subtitle: Lang_txt_G[txtG.userSettings] })}
    ${notice(html`${Lang_txt_G[txtG.hiddenAccountNotListed]}.<br>${Lang_txt_G[txtG.hiddenAccountNeedsPin]}.`)}
    ${
      hidden === undefined
        ? loadingState()
        : card(
            outcomeSwitch({
              id: 'id_BTN1_crcl_btn',
              knobId: 'id_BTN1_crcl',
              label: html`<strong>${Lang_txt_G[txtG.hideAccountSwitch]}</strong>`,
              isOn: hidden,
              action: function_Editvalue1,
              onDone: draw,
            }),
          )
    }
    ${refused ? notice(localized(refusal), 'red') : nothing}`,
})
