// The first screen when the app starts. It is empty, and opens the right screen for the stored data.
import { logSection } from '../core/console'
import { onNotificationTap } from '../core/device/notifications'
import { openScreenIfExists, waitUntilScreenCloses } from '../core/navigation'
import { logOutUser } from '../core/request/logouts'
import { defineScreen } from '../core/screen'
import { guestMode } from '../core/storage/keys'
import { clearInstallation, clearInstallSteps, clearTheme, clearVerifiedContact } from '../core/storage/resets'
import { persistent, session } from '../core/storage/stores'
import { checkOldDataAfterUpdate } from './newVersion'
import {
  checkStartState,
  openFirstInstallStep,
  openLastScreenOrSignIn,
  type StartState,
  startInstallation,
  startState,
} from './startState'

/** Clears the last installation with its users and accounts. Keeps other data, such as the language and offline catalogues. */
const clearLastInstallation = () => {
  clearInstallation()
  clearInstallSteps()
  clearTheme()
  clearVerifiedContact()
}

/** Starts a new installation. Guests who have asked for an account aren't offered guest access again. */
const installFromScratch = () => {
  const hasGuestAskedForAccount = persistent.guestMode === guestMode.wantsAccount
  clearLastInstallation()
  if (hasGuestAskedForAccount) persistent.guestMode = guestMode.wantsAccount
  return startInstallation()
}

/** Clears an unfinished installation whose current step is unknown, and restarts it. Keeps the theme. */
const clearAndRestartInstallation = () => {
  clearInstallation()
  clearInstallSteps()
  clearVerifiedContact()
  openFirstInstallStep()
}

/** Called if the installation is already finished. Opens the screen where the user left off, or lets them sign in. */
const openReadyApp = () => {
  // `installScreen` may still name the update screen. Clear it, so that the user can keep using this version until the servers
  // refuse it.
  persistent.installScreen = ''
  openLastScreenOrSignIn()
}

/**
 * If stored data is missing or outdated, opens the screen where the user can continue. An outdated installation keeps its data, so
 * that the user doesn't have to repeat all steps.
 */
const openScreenForMissingData = (state: StartState) => {
  switch (state) {
    case startState.installationUnfinished:
      return clearAndRestartInstallation()
    case startState.installationOutdated:
      return openFirstInstallStep()
    case startState.userDataMissing:
      return logOutUser()
    case startState.accountDataMissing:
      return openLastScreenOrSignIn()
  }
}

/** Opens the right screen for the stored data: a step of the installation, a sign-in, or the last screen. */
const openNextScreen = () => {
  const state = checkStartState()
  if (state === startState.notInstalled) return installFromScratch()
  if (state === startState.ready) return openReadyApp()
  const hasResumedInstallation = openScreenIfExists(persistent.installScreen)
  if (!hasResumedInstallation) openScreenForMissingData(state)
}

export default defineScreen({
  window: 'whole',
  section: logSection.installation,
  textTables: 'none',
  // This screen also works without a network. The next screen handles a lost connection.
  onOffline: () => {},
  isHiddenUntilLoaded: true,
  view: () => '',
  load: async () => {
    // If the user has started the app by tapping a notification, the shell opens the notification later.
    await onNotificationTap((target, action) => {
      session.pendingNotification = `${target}<@>${action}`
    })
    await checkOldDataAfterUpdate()
    openNextScreen()
    return waitUntilScreenCloses()
  },
})
