// Functions for guests, who share one account until they create their own.
import type { TemplateResult } from 'lit-html'
import { Lang_txt_G } from '../langjs'
import * as txtG from '../langjs/txtG'
import { loadOrReloadScreen, replaceAppWithScreen } from '../navigation'
import { guestMode } from '../storage/keys'
import { persistent } from '../storage/stores'
import { button, pageFooter, tapHandlerWithPressEffect } from '../ui'

/** Deletes the guest's data, and starts a new installation. */
export const restartToCreateAccount = async (): Promise<void> => {
  const { clearAllGuestData } = await loadOrReloadScreen(import('../storage/resets'))
  clearAllGuestData()
  persistent.guestMode = guestMode.wantsAccount
  replaceAppWithScreen('index', 1000)
}

export const guestFooter = (): TemplateResult =>
  pageFooter(
    button(Lang_txt_G[txtG.createAccount], tapHandlerWithPressEffect(restartToCreateAccount), {
      id: 'divid_criationNewCompte',
      icon: 'user-plus',
    }),
  )

// Exported under the name that the platform's documentation uses.
export { restartToCreateAccount as Function_GuestCriationNewCompte }
