// Somebody who only looks around, and their way to an account of their own.
import { Lang_txt_G } from './langjs'
import { openScreen } from './navigation'
import { releaseGuest } from './resets'
import { persistent } from './stores'
import { button, foot } from './ui'

/** The phone starts as a new one. */
export const Function_GuestCriationNewCompte = (button: string) => {
  const control = document.getElementById(button)
  if (control?.classList.contains('fifth_hover')) return
  control?.classList.add('fifth_hover')
  releaseGuest()
  setTimeout(() => {
    persistent.LS_GUEST_MODE = '3'
    openScreen('index', { in: 'window', after: 500 })
  }, 500)
}

const id = 'divid_criationNewCompte'

/** The button below a screen that a guest may see. */
export const guestFoot = () =>
  foot(button(Lang_txt_G[154], () => Function_GuestCriationNewCompte(id), { id, icon: 'user-plus' }))
