// The screens where the user replaces a picture: the user's own picture, or the account's logo or icon.
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { logSection } from '../core/console'
import type { PhotoSource } from '../core/device/camera'
import type { ScreenDefinition } from '../core/screen'
import { readScreenParams } from '../core/screenParams'
import { persistent } from '../core/storage/stores'
import { changeAccountIconRequest, changeAccountLogoRequest, changeUserPictureRequest } from '../core/wire/settings'

/** Each key is also the name under which the phone stores the picture's address. */
const pictures = {
  userPicture: {
    screenWithPicture: 'Gistion_page_G1_PersonalInfo',
    paramsKind: 'PAGE_avatar',
    uploadScript: 'up_APPS_PERSONALINFOAVATAR',
    saveVerb: changeUserPictureRequest,
  },
  accountIcon: {
    screenWithPicture: 'Gistion_page_G2_LogoAvatar',
    paramsKind: 'PAGE_iconavatar',
    uploadScript: 'up_APPS_ICONAVATAR',
    saveVerb: changeAccountIconRequest,
  },
  accountLogo: {
    screenWithPicture: 'Gistion_page_G2_LogoAvatar',
    paramsKind: 'PAGE_logoheder',
    uploadScript: 'up_APPS_LOGOHEDER',
    saveVerb: changeAccountLogoRequest,
  },
} as const

export const pictureReplacementScreen = (pictureKey: keyof typeof pictures, source: PhotoSource): ScreenDefinition => {
  const { screenWithPicture, paramsKind, uploadScript, saveVerb } = pictures[pictureKey]
  const [ownerId = ''] = readScreenParams()
  return photoCaptureScreen({
    section: logSection.settings,
    source,
    // The screen parameters contain the owner's id. If they are missing, the user can start again from `screenWithPicture`.
    requiredParams: { kind: paramsKind, fallbackScreen: screenWithPicture },
    uploadScript: `${uploadScript}.php?n=${ownerId}`,
    verb: saveVerb,
    getValues: uploadedPhoto => ({ picture: { id: ownerId, ...uploadedPhoto } }),
    onSaved: address => {
      persistent[pictureKey] = address
    },
  })
}
