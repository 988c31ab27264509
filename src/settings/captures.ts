// New pictures of a person and of the account that they run. One list says what each of them is.
import { photoCaptureScreen } from '../core/capture/photoCapture'
import { logSection } from '../core/console'
import type { PersistentKey } from '../core/storage/keys'
import { persistent } from '../core/storage/stores'
import type { ScreenName } from '../core/wire/screenNames'
import {
  Gistion_G1_PersonalInfoavatar_edit,
  Gistion_G2_LogoAvatar_iconavatar_edit,
  Gistion_G2_LogoAvatar_logoheder_edit,
} from '../core/wire/settings'

interface Pictured {
  /** What is handed over, in front of the id. */
  kind: string
  home: ScreenName
  script: string
  verb: typeof Gistion_G1_PersonalInfoavatar_edit
  /** Where the phone keeps the picture's address. */
  key: PersistentKey
}

const pictured = {
  avatar: {
    kind: 'PAGE_avatar',
    home: 'Gistion_page_G1_PersonalInfo',
    script: 'up_APPS_PERSONALINFOAVATAR',
    verb: Gistion_G1_PersonalInfoavatar_edit,
    key: 'userPicture',
  },
  icon: {
    kind: 'PAGE_iconavatar',
    home: 'Gistion_page_G2_LogoAvatar',
    script: 'up_APPS_ICONAVATAR',
    verb: Gistion_G2_LogoAvatar_iconavatar_edit,
    key: 'accountIcon',
  },
  logo: {
    kind: 'PAGE_logoheder',
    home: 'Gistion_page_G2_LogoAvatar',
    script: 'up_APPS_LOGOHEDER',
    verb: Gistion_G2_LogoAvatar_logoheder_edit,
    key: 'accountLogo',
  },
} satisfies Record<string, Pictured>

export const changePictureScreen = (of: keyof typeof pictured, from: 'camera' | 'library') => {
  const { kind, home, script, verb, key } = pictured[of]
  return photoCaptureScreen({
    section: logSection.settings,
    source: from,
    screenParams: { kind, home },
    screenToCheck: home,
    uploadScript: script,
    uploadParams: ([n = '']) => ({ n }),
    verb,
    getValues: (stored, [id = '']) => ({ picture: { id, ...stored } }),
    onSaved: address => {
      persistent[key] = address
    },
  })
}
