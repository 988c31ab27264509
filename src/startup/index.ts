// The first screen when the app starts. It is empty, and opens the right screen for the stored data.
import { logSection } from '../core/console'
import { onNotificationTap } from '../core/device/notifications'
import { openScreenIfExists, waitUntilScreenCloses } from '../core/navigation'
import { logOutUser } from '../core/request/logouts'
import { defineScreen } from '../core/screen'
import { clearInstallation, clearInstallSteps, clearTheme } from '../core/storage/resets'
import { persistent, session } from '../core/storage/stores'
import { checkOldDataAfterUpdate } from './newVersion'
import {
  checkStartState,
  openFirstInstallStep,
  openLastScreenOrSignIn,
  startInstallation,
  startState,
} from './startState'

const installFromScratch = () => {
  clearInstallation()
  clearInstallSteps()
  clearTheme()
  return startInstallation()
}

const openNextScreen = () => {
  const state = checkStartState()
  if (state === startState.notInstalled) return installFromScratch()
  if (state === startState.ready) {
    // `installScreen` may still name the update screen. Clear it, so that the user can keep using this version until the
    // servers refuse it.
    persistent.installScreen = ''
    return openLastScreenOrSignIn()
  }

  const hasResumedInstallation = openScreenIfExists(persistent.installScreen)
  if (hasResumedInstallation) return
  switch (state) {
    case startState.installationUnfinished:
      // The current step is unknown, so begin again, but keep the theme.
      clearInstallation()
      clearInstallSteps()
      return openFirstInstallStep()
    case startState.installationOutdated:
      // Keep the data, so that the user doesn't have to repeat all steps.
      return openFirstInstallStep()
    case startState.userDataMissing:
      return logOutUser()
    case startState.accountDataMissing:
      return openLastScreenOrSignIn()
  }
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
