// The quick menu, which shows who is signed in, and has buttons to return to the app and to log out.
import { html, nothing } from 'lit-html'
import './status.css'
import { accountKindLabel, currentAccount } from '../core/account/currentAccount'
import { logOutUser } from '../core/account/signInState'
import { logSection } from '../core/console'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { defineScreen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { avatar, button, card, pageHeader, tapHandlerWithPressEffect } from '../core/ui'
import { text } from '../core/wire/codec'
import { openLastScreen } from './statusPage'

const profileCard = () => {
  const { name, kind } = currentAccount()
  const { userName, userPicture, signInTime } = persistent
  return card(
    html`
      <span id="profile_imgavatar">${avatar(userPicture)}</span>
      <h2 id="profile_perinomname">${userName}</h2>
      <p id="profile_datelogin">${signInTime}</p>
      <p><strong id="profile_Comptegeneral_name">${name}</strong></p>
      <p id="profile_Comptegeneral_type">${accountKindLabel(kind)}</p>`,
    { id: 'id_profile', class: 'profile' },
  )
}

export default defineScreen({
  window: 'whole',
  section: logSection.status,
  // Stay on this screen without a network, because the user can still log out.
  onOffline: () => {},
  view: () => {
    const isSignedIn = text.read(persistent.userId) !== ''
    return html`
      ${pageHeader(Lang_txt_G[txtG.quickAccessMenu], { id: 'txt_1' })}
      ${isSignedIn ? profileCard() : nothing}
      ${button(Lang_txt_G[txtG.goBack], tapHandlerWithPressEffect(openLastScreen), { id: 'id_GoLastPage', icon: 'back' })}
      ${isSignedIn ? button(Lang_txt_G[txtG.logOut], () => logOutUser(), { id: 'id_Logout_user', kind: 'secondary', icon: 'log-out' }) : nothing}`
  },
})
