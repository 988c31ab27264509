// For guests, who use the app without an account until they create one.
import { Lang_txt_G } from './langjs'
import * as txtG from './langjs/txtG'
import { redirectApp } from './navigation'
import { guestMode } from './storage/keys'
import { persistent } from './storage/stores'
import { button, pageFooter } from './ui'

/**
 * Deletes everything that the phone has stored, and starts a new installation, in which the guest can create an
 * account. Highlights the tapped button, which has this id.
 */
export const Function_GuestCriationNewCompte = async (buttonId: string) => {
  document.getElementById(buttonId)?.classList.add('fifth_hover')
  // Loaded only now, because most screens never need it.
  const { resetGuestPhone } = await import('./storage/resets')
  resetGuestPhone()
  persistent.guestMode = guestMode.wantsAccount
  redirectApp('index', 1000)
}

/** The footer of screens that guests can open: a button to create an account. */
export const guestFooter = () => {
  const id = 'divid_criationNewCompte'
  const createAccount = () => Function_GuestCriationNewCompte(id)
  return pageFooter(button(Lang_txt_G[txtG.createAccount], createAccount, { id, icon: 'user-plus' }))
}
