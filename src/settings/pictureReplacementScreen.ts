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
  Gistion_G1_PersonalInfoavatar_edit,
  Gistion_G2_LogoAvatar_iconavatar_edit,
  Gistion_G2_LogoAvatar_logoheder_edit,
} from '../core/wire/settings'

interface Picture {
  /** The kind of the screen parameters. Their value is the id of the picture's owner: the user, or the account. */
  paramsKind: string
  /** The settings screen that displays the picture. */
  settingsPage: ScreenName
  /** The script on the upload server that receives the photo. */
  uploadScript: string
  /** The request that replaces the old picture with the uploaded one. */
  saveVerb: typeof Gistion_G1_PersonalInfoavatar_edit
}

/** The pictures that can be replaced. Each key is also the name under which the phone stores the picture's address. */
const pictures = {
  userPicture: {
    paramsKind: 'PAGE_avatar',
    settingsPage: 'Gistion_page_G1_PersonalInfo',
    uploadScript: 'up_APPS_PERSONALINFOAVATAR',
    saveVerb: Gistion_G1_PersonalInfoavatar_edit,
  },
  accountIcon: {
    paramsKind: 'PAGE_iconavatar',
    settingsPage: 'Gistion_page_G2_LogoAvatar',
    uploadScript: 'up_APPS_ICONAVATAR',
    saveVerb: Gistion_G2_LogoAvatar_iconavatar_edit,
  },
  accountLogo: {
    paramsKind: 'PAGE_logoheder',
    settingsPage: 'Gistion_page_G2_LogoAvatar',
    uploadScript: 'up_APPS_LOGOHEDER',
    saveVerb: Gistion_G2_LogoAvatar_logoheder_edit,
  },
} satisfies Partial<Record<PersistentKey, Picture>>

/** Defines a screen that takes or selects a photo, uploads it, and saves it in place of the old picture. */
export const pictureReplacementScreen = (pictureKey: keyof typeof pictures, source: PhotoSource): ScreenDefinition => {
  const { paramsKind, settingsPage, uploadScript, saveVerb } = pictures[pictureKey]
  const [ownerId = ''] = readScreenParams()
  return photoCaptureScreen({
    section: logSection.settings,
    source,
    // The previous screen has to store parameters of this kind, which contain the owner's id. Otherwise, `settingsPage`
    // opens.
    screenParams: { kind: paramsKind, home: settingsPage },
    // If the servers don't respond, the user can check on the same page whether the picture was replaced.
    screenToCheck: settingsPage,
    uploadScript,
    uploadParams: () => ({ n: ownerId }),
    verb: saveVerb,
    getValues: uploadedPhoto => ({ picture: { id: ownerId, ...uploadedPhoto } }),
    onSaved: address => {
      persistent[pictureKey] = address
    },
  })
}
