// Buttons to leave the account. Even screens where the user can't continue show them, so that somebody else can use the
// app on this phone. Guests share one account and have no login, so they get a button to create their own account.
import type { TemplateResult } from 'lit-html'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { replaceAppWithScreen } from '../navigation'
import { leaveAccount, logOutUser } from '../request/logouts'
import { guestMode } from '../storage/keys'
import { persistent } from '../storage/stores'
import { button, pageFooter } from '../ui'
import { isGuest } from './currentAccount'

const switchAccount = { fr: 'Changer de compte', ar: 'تغيير الحساب', en: 'Switch account' }

export const switchAccountButton = (): TemplateResult =>
  button(localized(switchAccount), () => leaveAccount(), {
    id: 'id_Logout_CompteGeneral',
    kind: 'secondary',
    icon: 'users',
  })

export const logOutButton = (kind: 'secondary' | 'quiet' = 'secondary'): TemplateResult =>
  isGuest()
    ? button(Lang_txt_G[txtG.createAccount], () => restartToCreateAccount(), { kind, icon: 'user-plus' })
    : button(Lang_txt_G[txtG.logOut], () => logOutUser(), { id: 'id_Logout_user', kind, icon: 'log-out' })

export const guestFooter = (): TemplateResult => {
  const id = 'divid_criationNewCompte'
  return pageFooter(button(Lang_txt_G[txtG.createAccount], () => restartToCreateAccount(id), { id, icon: 'user-plus' }))
}

const restartDelayMs = 1000

/** Deletes the guest's data, and starts a new installation. `buttonId` is the id of the tapped button. */
export const restartToCreateAccount = async (buttonId = ''): Promise<void> => {
  // The button looks pressed until the installation starts.
  document.getElementById(buttonId)?.classList.add('fifth_hover')
  const { clearAllGuestData } = await import('../storage/resets')
  clearAllGuestData()
  persistent.guestMode = guestMode.wantsAccount
  replaceAppWithScreen('index', restartDelayMs)
}

// Exported under the name that the platform's documentation uses.
export { restartToCreateAccount as Function_GuestCriationNewCompte }
