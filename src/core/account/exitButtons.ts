// Buttons to leave the account. Even screens where the user can't continue show them, so that somebody else can use the
// app on this phone.
import type { TemplateResult } from 'lit-html'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { button } from '../ui'
import { isGuest } from './currentAccount'
import { restartToCreateAccount } from './guest'
import { leaveAccount, logOutUser } from './signInState'

const switchAccount = { fr: 'Changer de compte', ar: 'تغيير الحساب', en: 'Switch account' }

export const switchAccountButton = (): TemplateResult =>
  button(localized(switchAccount), () => leaveAccount(), {
    id: 'id_Logout_CompteGeneral',
    kind: 'secondary',
    icon: 'users',
  })

/** Guests have no login of their own, so they get a button to create an account. */
export const logOutButton = (kind: 'secondary' | 'quiet' = 'secondary'): TemplateResult =>
  isGuest()
    ? button(Lang_txt_G[txtG.createAccount], () => restartToCreateAccount(), { kind, icon: 'user-plus' })
    : button(Lang_txt_G[txtG.logOut], () => logOutUser(), { id: 'id_Logout_user', kind, icon: 'log-out' })
