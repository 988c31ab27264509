// The shell: two frames, one for the header and one for the current screen. It stays open while the user moves from
// screen to screen.
import './shell.css'
import { currentCountry } from '../core/account/currentAccount'
import { goBackInShell } from '../core/back'
import { onNotificationTap } from '../core/device/notifications'
import { reopenScreenWaitingForPhoto } from '../core/device/screenWaitingForPhoto'
import { requireSignIn } from '../core/guards'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen } from '../core/navigation'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { defineScreen } from '../core/screen'
import { isInsideIframe } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import { isUserSignedIn, userStorage } from '../core/storage/userStorage'
import { reopenUndismissedAdvertisement } from './advertisement'
import { askForNotificationPermission } from './notificationPermission'
import { openFrames } from './openFrames'
import { openNotificationTarget, openNotificationThatStartedApp } from './openNotification'
import { repeatMessagesOnNextScreen } from './openScreenKeepingMessages'
import { markShellAsReady } from './shellFunctions'

// Open the frames at once, so that they load while the shell is still loading its texts. `startShell` runs afterwards.
if (!isInsideIframe() && isUserSignedIn()) openFrames()

/** Checked before the current screen loads, because loading it deletes the stored message. */
const isCurrentScreenShowingMessage =
  mustShowUnconfirmedChange(`?${session.contentScreen}`) || persistent.flashMessage !== ''

const startShell = () => {
  // The shell also opens again while the app is running, for example after the user has taken a photo.
  const isAppStart = session.isShellOpened === ''
  session.isShellOpened = 'y'
  // Check this first, because the steps below can delete these values.
  const isUserBusy =
    session.pendingNotification !== '' || userStorage.pendingPhoto !== '' || isCurrentScreenShowingMessage

  // The texts weren't loaded yet when the header's frame was created.
  document.getElementById('idHomeconfig')?.setAttribute('title', Lang_txt_G[txtG.quickAccessMenu])
  persistent.notifications ||= 'on'
  void onNotificationTap((target, action) => openNotificationTarget(target, action, 400))
  markShellAsReady()

  // Continue what was interrupted when the phone closed the app, or when a tap on a notification started it.
  openNotificationThatStartedApp()
  reopenScreenWaitingForPhoto()
  void reopenUndismissedAdvertisement()
  // Older releases of the app may have stored the cities of another country.
  const hasOwnCities = persistent.citiesCountry === currentCountry().country
  if (!hasOwnCities) void import('./updateStoredCities').then(({ updateStoredCities }) => updateStoredCities())

  if (isAppStart && !isUserBusy) askForNotificationPermission()
}

export default defineScreen({
  window: 'whole',
  onBackKey: goBackInShell,
  onOffline: () => {
    // The user may not have read the messages on the current screen yet.
    repeatMessagesOnNextScreen()
    openScreen('PageEvents_ConnectionInternet')
  },
  guards: [requireSignIn],
  view: () => '',
  onFirstRender: startShell,
})
