// Hides the user from the list of this phone's users. Hidden users can only be found by their PIN.
import { html } from 'lit-html'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { card, loadingMessage, notice, switchWithStatus } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { changedCode, successCode } from '../core/wire/responseCodes'
import { fetchUserVisibilityRequest, showOrHideUserRequest } from '../core/wire/settings'
import { defineSettingsScreen, openSettingsMenu, settingsHeader } from './settingsScreen'

let isHidden: boolean | undefined

const loadVisibilityOrOpenMenu = async () => {
  const { code, hidden } = await sendRequest(fetchUserVisibilityRequest, () => ({}), { codes: () => true })
  // The servers don't have this setting.
  if (code !== successCode || hidden === undefined) return openSettingsMenu()
  isHidden = hidden
}

const toggleVisibility = async () => {
  const response = await sendRequest(showOrHideUserRequest, () => ({ hidden: !isHidden }), { codes: () => true })
  if (response.code !== changedCode) return outcomes.refused
  isHidden = response.hidden
  return outcomes.done
}

const requireHidingEnabled = () => {
  // This screen redirects signed-in users to their start screen.
  if (!persistent.canHideUsers) openScreen('Compte_User')
  return persistent.canHideUsers
}

const hidingSwitch = (isUserHidden: boolean) =>
  switchWithStatus({
    id: 'id_BTN1_crcl_btn',
    knobId: 'id_BTN1_crcl',
    label: html`<strong>${Lang_txt_G[txtG.hideAccountSwitch]}</strong>`,
    isOn: isUserHidden,
    action: toggleVisibility,
    onDone: redrawScreen,
  })

export default defineSettingsScreen({
  guards: [requireHidingEnabled],
  load: loadVisibilityOrOpenMenu,
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.hideAccount], { subtitle: Lang_txt_G[txtG.userSettings] })}
    ${notice(html`${Lang_txt_G[txtG.hiddenAccountNotListed]}.<br>${Lang_txt_G[txtG.hiddenAccountNeedsPin]}.`)}
    ${isHidden === undefined ? loadingMessage() : card(hidingSwitch(isHidden))}`,
})

// Exported under the names that the platform's documentation uses.
export { loadVisibilityOrOpenMenu as function_AutoLoding, toggleVisibility as function_Editvalue1 }
