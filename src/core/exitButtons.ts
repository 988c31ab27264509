// The ways out of an account. They stand also where somebody can't go on, or nobody else could use this phone.
import { isGuest } from './account'
import { Function_GuestCriationNewCompte } from './guest'
import { Lang_txt_G, localized } from './langjs'
import * as txtG from './langjs/txtG'
import { Logout_compte, Logout_user } from './request/logouts'
import { button } from './ui'

const switchAccount = { fr: 'Changer de compte', ar: 'تغيير الحساب', en: 'Switch account' }

export const switchAccountButton = () =>
  button(localized(switchAccount), () => Logout_compte('b'), {
    id: 'id_Logout_CompteGeneral',
    kind: 'secondary',
    icon: 'users',
  })

/** All guests are one person, who can only become somebody else. */
export const logOutButton = (kind: 'secondary' | 'quiet' = 'secondary') =>
  isGuest()
    ? button(Lang_txt_G[txtG.createAccount], () => Function_GuestCriationNewCompte(''), { kind, icon: 'user-plus' })
    : button(Lang_txt_G[txtG.logOut], () => Logout_user('b'), { id: 'id_Logout_user', kind, icon: 'log-out' })
