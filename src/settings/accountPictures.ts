// The account's two pictures: its logo, and the icon that lists show beside its name. Only administrators can open this screen.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account/currentAccount'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs } from '../core/navigation'
import { joinScreenParams } from '../core/screenParams'
import { persistent } from '../core/storage/stores'
import { avatar, iconButton, loadingMessage, tapHandlerWithPressEffect } from '../core/ui'
import { localizedPhotoLabel } from '../core/ui/texts/localizedPhotoLabel'
import type { Decoded } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { fetchAccountPicturesRequest } from '../core/wire/settings'
import { defineSettingsScreen, fetchSettingsOrOpenMenu, requireAdmin, settingsHeader } from './settingsScreen'

type AccountPictures = NonNullable<Decoded<typeof fetchAccountPicturesRequest.responseFields.record>>
let pictures: AccountPictures | undefined

const loadPictures = async (): Promise<void> => {
  pictures = await fetchSettingsOrOpenMenu(fetchAccountPicturesRequest, [successCode])
  // The header of the app displays the stored icon.
  if (pictures.icon) persistent.accountIcon = pictures.icon
  if (pictures.logo) persistent.accountLogo = pictures.logo
}

/** The account's logo and icon, as in the names of the screens that replace them. */
type PictureName = 'logoheder' | 'iconavatar'

/** `galery` stands for the phone's photo library. */
const openPictureReplacement = (accountId: string, picture: PictureName, source: 'camera' | 'galery'): void => {
  const params = joinScreenParams(`PAGE_${picture}`, accountId)
  openScreen(`Gistion_page_G2_LogoAvatar-${picture}-${source}`, { target: 'window', delayMs: pressEffectMs, params })
}

const pictureSourceButtons = (accountId: string, picture: PictureName, label: string) => {
  if (isGuest()) return nothing
  const openCamera = tapHandlerWithPressEffect(() => openPictureReplacement(accountId, picture, 'camera'))
  const openPhotoLibrary = tapHandlerWithPressEffect(() => openPictureReplacement(accountId, picture, 'galery'))
  const cameraButton = iconButton('camera', `${label} : ${localizedPhotoLabel('takePhoto')}`, openCamera)
  const libraryButton = iconButton('images', `${label} : ${localizedPhotoLabel('choosePhoto')}`, openPhotoLibrary)
  return html`<div class="picture_sources"><span aria-hidden="true">${label}</span> ${cameraButton} ${libraryButton}</div>`
}

const logoWithIcon = ({ account, icon, logo }: AccountPictures) => html`
  <div class="account_pictures">
    ${logo ? html`<img class="account_logo" src=${logo} alt="">` : nothing}
    ${pictureSourceButtons(account, 'logoheder', Lang_txt_G[txtG.logo])}
    <div class="account_icon">
      ${avatar(icon)} ${pictureSourceButtons(account, 'iconavatar', Lang_txt_G[txtG.profilePicture])}
    </div>
  </div>`

export default defineSettingsScreen({
  guards: [requireAdmin],
  setsContentScreen: false,
  slidesIn: false,
  load: loadPictures,
  view: () => html`
    ${settingsHeader(Lang_txt_G[txtG.profilePicture])}
    ${pictures ? logoWithIcon(pictures) : loadingMessage()}`,
})

// Exported under the names that the platform's documentation uses.
export { loadPictures as function_AutoLoding, openPictureReplacement as fonction_FotosrcUP }
