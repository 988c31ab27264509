// Buttons to leave the account.
import type { TemplateResult } from 'lit-html'
import { Lang_txt_G, localized } from '../langjs'
import * as txtG from '../langjs/txtG'
import { button } from '../ui'
import { leaveAccount, logOutUser } from './signInState'

const switchAccount = { fr: 'Changer de compte', ar: 'تغيير الحساب', en: 'Switch account' }

export const switchAccountButton = (): TemplateResult =>
  button(localized(switchAccount), () => leaveAccount(), {
    id: 'id_Logout_CompteGeneral',
    kind: 'secondary',
    icon: 'users',
  })

export const logOutButton = (): TemplateResult =>
  button(Lang_txt_G[txtG.logOut], () => logOutUser(), { id: 'id_Logout_user', kind: 'secondary', icon: 'log-out' })
