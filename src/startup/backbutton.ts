// Who is signed in, and two ways on: back to where the app stands, or out.
import { html, nothing } from 'lit-html'
import { textOrVide } from '../core/wire/codec'
import './status.css'
import { accountKindLabel, currentAccount } from '../core/account'
import { logSection } from '../core/console'
import { logOutButton } from '../core/exitButtons'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { GoLastPage } from '../core/navigation'
import { screen } from '../core/screen'
import { persistent } from '../core/storage/stores'
import { avatar, button, card, pageHeader, showPressedThen } from '../core/ui'

const profile = () => {
  const { name, kind } = currentAccount()
  const picture = persistent.userPicture
  const person = persistent.userName
  return card(
    html`
      <span id="profile_imgavatar">${avatar(person, picture)}</span>
      <h2 id="profile_perinomname">${person}</h2>
      <p id="profile_datelogin">${persistent.signInTime}</p>
      <p><strong id="profile_Comptegeneral_name">${name}</strong></p>
      <p id="profile_Comptegeneral_type">${accountKindLabel(kind)}</p>`,
    { id: 'id_profile', class: 'profile' },
  )
}

export default screen({
  window: 'whole',
  section: logSection.status,
  offline: () => {},
  view: () => {
    const signedIn = textOrVide.read(persistent.userId) !== ''
    return html`
      ${pageHeader(Lang_txt_G[txtG.quickAccessMenu], { id: 'txt_1' })}
      <div class="quick_menu">
        ${signedIn ? profile() : nothing}
        ${button(Lang_txt_G[txtG.goBack], showPressedThen(GoLastPage), { id: 'id_GoLastPage', icon: 'back' })}
        ${signedIn ? logOutButton() : nothing}
      </div>`
  },
})
