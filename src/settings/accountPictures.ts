// The account's two pictures: its logo, and the icon that lists show beside its name. Only administrators can open this screen.
import { html, nothing } from 'lit-html'
import { isGuest } from '../core/account'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, pressEffectMs } from '../core/navigation'
import { setScreenParams } from '../core/screenParams'
import { persistent } from '../core/storage/stores'
import { avatar, iconButton, loadingMessage, tapHandlerWithPressEffect } from '../core/ui'
import { localizedPhotoLabel } from '../core/ui/localizedPhotoLabel'
import type { Decoded } from '../core/wire/codec'
import { successCode } from '../core/wire/responseCodes'
import { fetchAccountPicturesRequest } from '../core/wire/settings'
import { defineSettingsScreen, fetchSettings, requireAdmin, settingsHeader } from './settingsScreen'

type AccountPictures = NonNullable<Decoded<typeof fetchAccountPicturesRequest.responseFields.record>>
/** The account's pictures. Undefined until they are loaded. */
let pictures: AccountPictures | undefined

/** Loads the account's logo and icon. */
const loadPictures = async (): Promise<void> => {
  pictures = await fetchSettings(fetchAccountPicturesRequest, [successCode])
  // The header of the app displays the stored icon.
  if (pictures.icon) persistent.accountIcon = pictures.icon
  if (pictures.logo) persistent.accountLogo = pictures.logo
}

/** Screen names contain these words for the account's logo and icon. */
const pictureNames = { logo: 'logoheder', icon: 'iconavatar' } as const
type PictureName = (typeof pictureNames)[keyof typeof pictureNames]

/** Screen names contain this word for the phone's photo library. */
const photoLibrary = 'galery'

/** Opens the camera or the phone's photo library to replace one of the account's pictures. */
const openPictureReplacement = (
  accountId: string,
  picture: PictureName,
  source: 'camera' | typeof photoLibrary,
): void => {
  setScreenParams(`PAGE_${picture}`, accountId)
  openScreen(`Gistion_page_G2_LogoAvatar-${picture}-${source}`, { target: 'window', delayMs: pressEffectMs })
}

/** Returns the buttons for replacing a picture with a new photo, or with one from the phone's library. Hidden from guests. */
const pictureSourceButtons = (accountId: string, picture: PictureName, label: string) => {
  if (isGuest()) return nothing
  const openCamera = tapHandlerWithPressEffect(() => openPictureReplacement(accountId, picture, 'camera'))
  const openPhotoLibrary = tapHandlerWithPressEffect(() => openPictureReplacement(accountId, picture, photoLibrary))
  const cameraButton = iconButton('camera', `${label} : ${localizedPhotoLabel('takePhoto')}`, openCamera)
  const libraryButton = iconButton('images', `${label} : ${localizedPhotoLabel('choosePhoto')}`, openPhotoLibrary)
  return html`<div class="picture_sources"><span aria-hidden="true">${label}</span> ${cameraButton} ${libraryButton}</div>`
}

/** Passed to `avatar` in place of the name, so that it shows a default picture instead of initials if there is no icon. */
const noInitials = ''

/** Displays the account's logo, with the account's icon on top of it. Each picture has buttons to replace it. */
const logoWithIcon = ({ account, icon, logo }: AccountPictures) => {
  const iconOrDefaultPicture = avatar(noInitials, icon)
  return html`
    <div class="account_pictures ${logo ? '' : 'without_logo'}">
      ${logo ? html`<img class="account_logo" src=${logo} alt="">` : nothing}
      ${pictureSourceButtons(account, pictureNames.logo, Lang_txt_G[txtG.logo])}
      <div class="account_icon">
        ${iconOrDefaultPicture} ${pictureSourceButtons(account, pictureNames.icon, Lang_txt_G[txtG.profilePicture])}
      </div>
    </div>`
}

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
