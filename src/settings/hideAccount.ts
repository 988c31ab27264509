// Hides the user from the list of this phone's users. Hidden users can only be found by their PIN.
import { html, nothing } from 'lit-html'
import { Lang_txt_G, localized } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, waitUntilScreenCloses } from '../core/navigation'
import { sendRequest } from '../core/request/sendRequest'
import { redrawScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { card, loadingMessage, notice, switchWithStatus } from '../core/ui'
import { outcomes } from '../core/wire/codec'
import { changedCode, successCode } from '../core/wire/responseCodes'
import { fetchUserVisibilityRequest, showOrHideUserRequest } from '../core/wire/settings'
import { defineSettingsScreen, openSettingsMenu, settingsHeader } from './settingsScreen'

const refusedText = {
  fr: 'Ce changement a été refusé. Un compte sans code PIN ne peut pas être masqué.',
  ar: 'رُفض هذا التغيير. لا يمكن إخفاء حساب بدون رمز PIN.',
  en: 'This change was refused. An account without a password can’t be hidden.',
}

/** Whether the user is hidden. Undefined until the setting is loaded. */
let isHidden: boolean | undefined
/** Whether the servers have refused the last change. The screen then shows the reason. */
let isRefused = false

/** Loads the setting that hides the user. If the servers don't have this setting, opens the settings menu and never resolves. */
const loadVisibility = async () => {
  const response = await sendRequest(fetchUserVisibilityRequest, () => ({}), { codes: 'any' })
  isHidden = response.code === successCode ? response.hidden : undefined
  if (isHidden !== undefined) return
  openSettingsMenu()
  return waitUntilScreenCloses()
}

/** Hides the user from the phone's list of users, or shows them there again. Returns the outcome for the switch. */
const toggleVisibility = async () => {
  const shouldHide = !isHidden
  const response = await sendRequest(showOrHideUserRequest, () => ({ hidden: shouldHide }), { codes: 'any' })
  // If the servers refuse the change, the screen shows the reason.
  isRefused = response.code !== changedCode
  if (isRefused) return outcomes.refused
  isHidden = response.hidden
  return outcomes.done
}

/** Whether users can hide themselves from the phone's list of users. If they can't, the stored setting is "n" or missing. */
const canUsersHide = () => !['', 'n'].includes(persistent.canHideUsers)

/**
 * Lets the screen open only if users can hide themselves from the phone's list of users. Otherwise, opens `Compte_User`, which
 * redirects signed-in users to their start screen.
 */
const requireHidingEnabled = () => {
  if (canUsersHide()) return true
  openScreen('Compte_User')
  return false
}

/** Returns the switch that hides the user from the phone's list of users. It only moves when the servers confirm the change. */
const hideSwitch = (isUserHidden: boolean) =>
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
  load: loadVisibility,
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.hideAccount], { subtitle: Lang_txt_G[txtG.userSettings] })}
    ${notice(html`${Lang_txt_G[txtG.hiddenAccountNotListed]}.<br>${Lang_txt_G[txtG.hiddenAccountNeedsPin]}.`)}
    ${isHidden === undefined ? loadingMessage() : card(hideSwitch(isHidden))}
    ${isRefused ? notice(localized(refusedText), 'red') : nothing}`,
})

// Exported under the names that the platform's documentation uses.
export { loadVisibility as function_AutoLoding, toggleVisibility as function_Editvalue1 }
