// The two pictures by which people know an account: its logo, and on it the small one that stands beside its name.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { setScreenParams } from '../core/screenParams'
import { persistent } from '../core/storage/stores'
import { avatar, iconButton, loadingState, showPressedThen } from '../core/ui'
import { photoLabel } from '../core/ui/photoLabel'
import type { Decoded } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { Gistion_G2_LogoAvatar_AutoLoding } from '../core/wire/settings'
import { fetchRecord, requireAdmin, settingsHead, settingsScreen } from './settingsScreen'

let known: NonNullable<Decoded<typeof Gistion_G2_LogoAvatar_AutoLoding.responseFields.record>> | undefined

const function_AutoLoding = async () => {
  known = await fetchRecord(Gistion_G2_LogoAvatar_AutoLoding, [successCode])
  if (known.icon) persistent.accountIcon = known.icon
  if (known.logo) persistent.accountLogo = known.logo
}

const fonction_FotosrcUP = (account: string, of: 'logoheder' | 'iconavatar', from: 'camera' | 'galery') => () => {
  setScreenParams(`PAGE_${of}`, account)
  openScreen(`Gistion_page_G2_LogoAvatar-${of}-${from}`, { target: 'window', delayMs: 400 })
}

const sources = (account: string, of: 'logoheder' | 'iconavatar', name: string) => {
  if (isGuest()) return nothing
  const source = (from: 'camera' | 'galery') =>
    iconButton(
      from === 'camera' ? 'camera' : 'images',
      `${name} : ${photoLabel(from === 'camera' ? 'takePhoto' : 'choosePhoto')}`,
      showPressedThen(fonction_FotosrcUP(account, of, from)),
    )
  return html`<div class="picture_sources"><span aria-hidden="true">${name}</span> ${source('camera')} ${source('galery')}</div>`
}

export default settingsScreen({
  guards: [requireAdmin],
  setsContentScreen: false,
  slidesIn: false,
  load: function_AutoLoding,
  view: () => html`
    ${settingsHead(Lang_txt_G[txtG.profilePicture])}
    ${
      known
        ? html`
            <div class="account_pictures ${known.logo ? '' : 'bare'}">
              ${known.logo ? html`<img class="account_logo" src=${known.logo} alt="">` : nothing}
              ${sources(known.account, 'logoheder', Lang_txt_G[txtG.logo])}
              <div class="account_icon">
                ${avatar('', known.icon)} ${sources(known.account, 'iconavatar', Lang_txt_G[txtG.profilePicture])}
              </div>
            </div>`
        : loadingState()
    }`,
})
