// Functions for guests, who share one account until they create their own.
import type { TemplateResult } from 'lit-html'
import { Lang_txt_G } from '../langjs'
import * as txtG from '../langjs/txtG'
import { loadOrReloadScreen, replaceAppWithScreen } from '../navigation'
import { guestMode } from '../storage/keys'
import { persistent } from '../storage/stores'
import { button, pageFooter } from '../ui'

const restartDelayMs = 1000

/** Deletes the guest's data, and starts a new installation. `buttonId` is the id of the tapped button. */
export const restartToCreateAccount = async (buttonId = ''): Promise<void> => {
  // The button looks pressed until the installation starts.
  document.getElementById(buttonId)?.classList.add('fifth_hover')
  const { clearAllGuestData } = await loadOrReloadScreen(import('../storage/resets'))
  clearAllGuestData()
  persistent.guestMode = guestMode.wantsAccount
  replaceAppWithScreen('index', restartDelayMs)
}

export const guestFooter = (): TemplateResult => {
  const id = 'divid_criationNewCompte'
  return pageFooter(button(Lang_txt_G[txtG.createAccount], () => restartToCreateAccount(id), { id, icon: 'user-plus' }))
}

// Exported under the name that the platform's documentation uses.
export { restartToCreateAccount as Function_GuestCriationNewCompte }
