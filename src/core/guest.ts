// Functions for guests, who share one account until they create their own.
import type { TemplateResult } from 'lit-html'
import { Lang_txt_G } from './langjs'
import * as txtG from './langjs/txtG'
import { replaceAppWithScreen } from './navigation'
import { guestMode } from './storage/keys'
import { persistent } from './storage/stores'
import { button, pageFooter } from './ui'

/** Makes a button look pressed until another screen opens. */
const showAsPressed = (buttonId: string) => document.getElementById(buttonId)?.classList.add('fifth_hover')

/** The delay before the new installation starts. */
const restartDelayMs = 1000

/**
 * Lets a guest create an account: deletes the guest's data, and starts a new installation. `buttonId` is the id of the
 * tapped button, if it has one.
 */
export const restartToCreateAccount = async (buttonId = ''): Promise<void> => {
  showAsPressed(buttonId)
  const { clearAllGuestData } = await import('./storage/resets')
  clearAllGuestData()
  persistent.guestMode = guestMode.wantsAccount
  replaceAppWithScreen('index', restartDelayMs)
}

/** Returns the footer of screens that guests can open. It contains a button to create an account. */
export const guestFooter = (): TemplateResult => {
  const id = 'divid_criationNewCompte'
  const createAccount = () => restartToCreateAccount(id)
  return pageFooter(button(Lang_txt_G[txtG.createAccount], createAccount, { id, icon: 'user-plus' }))
}

// Exported under the name that the platform's documentation uses.
export { restartToCreateAccount as Function_GuestCriationNewCompte }
