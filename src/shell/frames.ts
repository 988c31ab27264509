// The shell: two frames, one for the header and one for the current screen. It stays open while the user moves from
// screen to screen.
import './shell.css'
import { currentCountry } from '../core/account'
import { goBackInShell } from '../core/back'
import { onNotificationTap } from '../core/device/notifications'
import { reopenScreenWaitingForPhoto } from '../core/device/screenWaitingForPhoto'
import { isInsideIframe } from '../core/frames'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, redirectDelayMs, screenUrl } from '../core/navigation'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { defineScreen, requireSignIn } from '../core/screen'
import { currentAccountScreenNames } from '../core/startScreens'
import { persistent, session } from '../core/storage/stores'
import { isUserSignedIn, userStorage } from '../core/storage/userStorage'
import { toScreenName } from '../core/wire/knownScreens'
import type { ScreenName } from '../core/wire/screenNames'
import { reopenUndismissedAdvertisement } from './advertisement'
import { openNotificationTarget, openNotificationThatStartedApp } from './openNotification'
import { repeatMessagesOnNextScreen } from './openScreenKeepingMessages'
import { restoreScrollPositions } from './scrollPositions'
import { markShellAsReady } from './shellFunctions'

const createFrame = (id: string, screen: ScreenName) => {
  const frame = document.createElement('iframe')
  frame.id = id
  frame.name = id
  frame.title = document.title
  frame.allowFullscreen = true
  frame.src = screenUrl(screen)
  return frame
}

const openFrames = () => {
  const { startScreen, screenInfix } = currentAccountScreenNames()
  // `openScreenForAccountKind` reads this infix, for example "_fournisseur_" for suppliers.
  session.screenInfix = screenInfix
  // Continue where the user left off.
  const contentScreen = toScreenName(session.contentScreen) ?? startScreen
  session.contentScreen = contentScreen
  const header = createFrame('idHomeconfig', 'HomeAplication_config')
  const content = createFrame('idHomeframe', contentScreen)
  restoreScrollPositions(content)
  const page = document.getElementById('AllPage') as HTMLElement
  page.classList.remove('AllPage_animation')
  page.append(header, content)
  page.hidden = false
}

// Open the frames at once, so that they load while the shell itself is starting.
if (!isInsideIframe() && isUserSignedIn()) openFrames()

/**
 * Whether the screen in the content frame shows a message. Checked before the screen loads, because loading it deletes
 * the stored message.
 */
const isContentShowingMessage = mustShowUnconfirmedChange(`?${session.contentScreen}`) || persistent.flashMessage !== ''

/**
 * Called when the app starts, unless the user is busy. Every third time, opens the screen that asks for the permission
 * to show notifications.
 */
const askForNotificationPermission = () => {
  // "y" if the user has allowed notifications. Otherwise, counts the app starts until the app asks for the permission.
  const { notificationPermission: permissionOrStartCount } = persistent
  if (permissionOrStartCount === 'y') return
  const earlierStarts = Number(permissionOrStartCount)
  // `PageEvents_notifications` asks for the permission, and resets the count to "0" if the user refuses.
  if (earlierStarts >= 2) openScreen('PageEvents_notifications', { delayMs: redirectDelayMs })
  else persistent.notificationPermission = String(earlierStarts + 1)
}

/** Replaces the stored cities if an older release of the app has stored the cities of another country. */
const replaceCitiesOfWrongCountry = async () => {
  if (persistent.citiesCountry === currentCountry().country) return
  const { updateStoredCities } = await import('./updateStoredCities')
  // If the request fails, `updateStoredCities` never resolves, so the shell tries again when it next opens.
  await updateStoredCities()
  // Store the country even if the servers no longer offer it. Otherwise, the shell would send the request whenever it opens.
  persistent.citiesCountry = currentCountry().country
}

const isUserBusy = () =>
  session.pendingNotification !== '' || userStorage.pendingPhoto !== '' || isContentShowingMessage

/** Starts the shell when the app starts, and whenever the shell opens again, for example after the user has taken a photo. */
const startShell = () => {
  const isAppStart = session.isShellOpened === ''
  session.isShellOpened = 'y'
  // Decide this first: opening a notification or the photo's screen can delete the values that `isUserBusy` reads.
  const canAskForPermission = isAppStart && !isUserBusy()

  // The texts weren't loaded yet when the header's frame was created.
  document.getElementById('idHomeconfig')?.setAttribute('title', Lang_txt_G[txtG.quickAccessMenu])
  persistent.notifications ||= 'on'
  void onNotificationTap((target, action) => openNotificationTarget(target, action, 400))
  openNotificationThatStartedApp()
  markShellAsReady()
  reopenScreenWaitingForPhoto()
  void replaceCitiesOfWrongCountry()
  void reopenUndismissedAdvertisement()

  if (canAskForPermission) askForNotificationPermission()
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
