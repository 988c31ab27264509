// The screens where the user replaces a picture: the user's own picture, or the account's logo or icon.

import { photoCaptureScreen } from '../core/capture/photoCapture'
import { logSection } from '../core/console'
import type { PhotoSource } from '../core/device/camera'
import type { ScreenDefinition } from '../core/screen'
import { readScreenParams } from '../core/screenParams'
import type { PersistentKey } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import type { ScreenName } from '../core/wire/screenNames'
import { changeAccountIconRequest, changeAccountLogoRequest, changeUserPictureRequest } from '../core/wire/settings'

interface Picture {
  /** The screen that displays the picture, and opens the screen for replacing it. */
  screenWithPicture: ScreenName
  /** Screen parameters of this kind come from `screenWithPicture`, and contain the id of the picture's owner. */
  paramsKind: string
  /** The script on the upload server that receives the photo. */
  uploadScript: string
  /** The request that replaces the old picture with the uploaded one. */
  saveVerb: typeof changeUserPictureRequest
}

/** The pictures that can be replaced. Each key is also the name under which the phone stores the picture's address. */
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
} satisfies Partial<Record<PersistentKey, Picture>>

/** The name of the upload parameter that contains the id of the picture's owner. */
const ownerIdParam = 'n'

/** Defines a screen where the user replaces a picture with a photo. */
export const pictureReplacementScreen = (pictureKey: keyof typeof pictures, source: PhotoSource): ScreenDefinition => {
  const { screenWithPicture, paramsKind, uploadScript, saveVerb } = pictures[pictureKey]
  const [ownerId = ''] = readScreenParams()
  return photoCaptureScreen({
    section: logSection.settings,
    source,
    // The screen parameters contain the owner's id. If they are missing, the user can start again from `screenWithPicture`.
    requiredParams: { kind: paramsKind, fallbackScreen: screenWithPicture },
    // If there is no response, the user can check on this screen whether the picture was replaced.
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
