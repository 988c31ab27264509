// Somebody who only looks around, and their way to an account of their own.
import { Lang_txt_G } from './langjs'
import * as txtG from './langjs/txtG'
import { redirectApp } from './navigation'
import { guestMode } from './storage/keys'
import { persistent } from './storage/stores'
import { button, pageFooter } from './ui'

/** The phone starts as a new one. */
export const Function_GuestCriationNewCompte = async (button: string) => {
  document.getElementById(button)?.classList.add('fifth_hover')
  const { resetGuestPhone } = await import('./storage/resets')
  resetGuestPhone()
  persistent.guestMode = guestMode.wantsAccount
  redirectApp('index', 1000)
}

const id = 'divid_criationNewCompte'

/** The button below a screen that a guest may see. */
export const guestFooter = () =>
  pageFooter(
    button(Lang_txt_G[txtG.createAccount], () => Function_GuestCriationNewCompte(id), { id, icon: 'user-plus' }),
  )
