// The screens where the user replaces a picture: the user's own picture, or the account's logo or icon.

import { photoCaptureScreen } from '../core/capture/photoCapture'
import { logSection } from '../core/console'
import type { PhotoSource } from '../core/device/camera'
import type { ScreenDefinition } from '../core/screen'
import { readScreenParams } from '../core/screenParams'
import type { PersistentKey } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import type { ScreenName } from '../core/wire/screenNames'
import {
  Gistion_G2_LogoAvatar_iconavatar_edit as changeAccountIconRequest,
  Gistion_G2_LogoAvatar_logoheder_edit as changeAccountLogoRequest,
  Gistion_G1_PersonalInfoavatar_edit as changeUserPictureRequest,
} from '../core/wire/settings'

interface Picture {
  /**
   * `home` is the screen that displays the picture. It stores screen parameters of this `kind`, which contain the id of the
   * picture's owner. If these parameters are missing, `home` opens instead.
   */
  requiredParams: { kind: string; home: ScreenName }
  /** The script on the upload server that receives the photo. */
  uploadScript: string
  /** The request that replaces the old picture with the uploaded one. */
  saveVerb: typeof changeUserPictureRequest
}

/** The pictures that can be replaced. Each key is also the name under which the phone stores the picture's address. */
const pictures = {
  userPicture: {
    requiredParams: { kind: 'PAGE_avatar', home: 'Gistion_page_G1_PersonalInfo' },
    uploadScript: 'up_APPS_PERSONALINFOAVATAR',
    saveVerb: changeUserPictureRequest,
  },
  accountIcon: {
    requiredParams: { kind: 'PAGE_iconavatar', home: 'Gistion_page_G2_LogoAvatar' },
    uploadScript: 'up_APPS_ICONAVATAR',
    saveVerb: changeAccountIconRequest,
  },
  accountLogo: {
    requiredParams: { kind: 'PAGE_logoheder', home: 'Gistion_page_G2_LogoAvatar' },
    uploadScript: 'up_APPS_LOGOHEDER',
    saveVerb: changeAccountLogoRequest,
  },
} satisfies Partial<Record<PersistentKey, Picture>>

/** The name of the upload parameter that contains the id of the picture's owner. */
const ownerIdParam = 'n'

/**
 * Defines a screen where the user replaces a picture with a photo. `requiredParams.home` is the screen that displays the
 * picture. If there is no response, the user can check there whether the picture was replaced.
 */
export const pictureReplacementScreen = (pictureKey: keyof typeof pictures, source: PhotoSource): ScreenDefinition => {
  const { requiredParams, uploadScript, saveVerb } = pictures[pictureKey]
  const screenWithPicture = requiredParams.home
  const [ownerId = ''] = readScreenParams()
  return photoCaptureScreen({
    section: logSection.settings,
    source,
    screenParams: requiredParams,
    screenToCheck: screenWithPicture,
    uploadScript,
    uploadParams: () => ({ [ownerIdParam]: ownerId }),
    verb: saveVerb,
    getValues: uploadedPhoto => ({ picture: { id: ownerId, ...uploadedPhoto } }),
    onSaved: address => {
      persistent[pictureKey] = address
    },
  })
}
