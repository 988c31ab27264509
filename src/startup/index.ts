// Every start of the app begins here: it finds out what the phone holds and opens the screen for it.
import { onNotificationTap } from '../core/device/notifications'
import { openNamed, untilNextScreen } from '../core/navigation'
import { Logout_user } from '../core/request/logouts'
import { screen } from '../core/screen'
import { guestMode } from '../core/storage/keys'
import {
  divor_localStorage_Temp,
  vide_localStorage_ConfigGeneral,
  vide_localStorage_LS,
  vide_localStorage_Temp,
} from '../core/storage/resets'
import { persistent, session } from '../core/storage/stores'
import { settleNewVersion } from './newVersion'
import {
  Chek_localStorage,
  Chek_TokenData,
  function_webViewChecker_DeviceNotSupported,
  openFirstInstallScreen,
  type StartState,
} from './startState'

const asNew = () => {
  // A guest who asked for an account is not offered the guest's way again.
  const guest = persistent.guestMode
  vide_localStorage_LS()
  vide_localStorage_Temp()
  vide_localStorage_ConfigGeneral()
  divor_localStorage_Temp()
  if (guest === guestMode.wantsAccount) persistent.guestMode = guest
  return function_webViewChecker_DeviceNotSupported()
}

const installAgain = () => {
  vide_localStorage_LS()
  vide_localStorage_Temp()
  divor_localStorage_Temp()
  openFirstInstallScreen()
}

const orResume = (otherwise: () => void) => () => {
  if (!openNamed(persistent.installScreen)) otherwise()
}

/** Whoever starts again instead of updating works on as long as the servers understand this version. */
const goOn = () => {
  persistent.installScreen = ''
  Chek_TokenData()
}

const routes: Record<StartState, () => unknown> = {
  A: asNew,
  B: orResume(installAgain),
  C: goOn,
  // However the account was lost, that is no wish to leave it.
  D: orResume(Chek_TokenData),
  K: orResume(openFirstInstallScreen),
  Z: orResume(() => Logout_user('a')),
}

export default screen({
  window: 'whole',
  section: 1,
  tables: 'none',
  offline: () => {},
  waits: true,
  view: () => '',
  load: async () => {
    await onNotificationTap((target, action) => {
      session.pendingNotification = `${target}<@>${action}`
    })
    await settleNewVersion()
    routes[Chek_localStorage()]()
    return untilNextScreen()
  },
})
