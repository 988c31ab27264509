// The shell: two frames, one for the header and one for the current screen. It stays open while the user moves from
// screen to screen.
import './shell.css'
import { currentCountry } from '../core/account'
import { onBackKeyDown as goBackInShell } from '../core/back'
import { onNotificationTap } from '../core/device/notifications'
import { reopenScreenWaitingForPhoto } from '../core/device/screenWaitingForPhoto'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { isInsideIframe, openScreen, screenUrl } from '../core/navigation'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { defineScreen, requireSignIn } from '../core/screen'
import { currentAccountScreenNames } from '../core/startScreens'
import { persistent, session } from '../core/storage/stores'
import { isUserSignedIn, userStorage } from '../core/storage/userStorage'
import { toScreenName } from '../core/wire/knownScreens'
import type { ScreenName } from '../core/wire/screenNames'
import { reopenUndismissedAdvertisement } from './advertisement'
import { openNotificationTarget, openNotificationThatStartedApp } from './localNotifications'
import { keepMessagesForNextScreen } from './openScreenKeepingMessages'
import { restoreScrollPositions } from './scrollPositions'
import { enableShellFunctions } from './shellFunctions'

/** Creates a frame that opens this screen. */
const createFrame = (id: string, screen: ScreenName) => {
  const frame = document.createElement('iframe')
  frame.id = id
  frame.name = id
  frame.title = document.title
  frame.allowFullscreen = true
  frame.src = screenUrl(screen)
  return frame
}

/** Adds the two frames to the shell. The content frame opens the screen where the user left off, or the start screen. */
const openFrames = () => {
  const { startScreen, screenInfix } = currentAccountScreenNames()
  session.screenInfix = screenInfix
  const contentScreen = toScreenName(session.contentScreen) ?? startScreen
  session.contentScreen = contentScreen
  const page = document.getElementById('AllPage') as HTMLElement
  page.classList.remove('AllPage_animation')
  const content = createFrame('idHomeframe', contentScreen)
  restoreScrollPositions(content)
  page.append(createFrame('idHomeconfig', 'HomeAplication_config'), content)
  page.hidden = false
}

// Open the frames at once, so that they load while the shell itself is starting.
if (!isInsideIframe() && isUserSignedIn()) openFrames()

/**
 * Whether the opened screen shows a message. Checked before the screen has loaded, because the screen then deletes the
 * stored message.
 */
const hasMessage = mustShowUnconfirmedChange(`?${session.contentScreen}`) || persistent.flashMessage !== ''

/** Asks for the permission to show notifications at the third start, and three starts after each refusal. */
const requestNotificationPermission = () => {
  const isGranted = persistent.notificationPermission === 'y'
  if (isGranted) return
  // Until then, the value counts how often the app was opened.
  const earlierStarts = Number(persistent.notificationPermission)
  if (earlierStarts >= 2) openScreen('PageEvents_notifications', { delayMs: 100 })
  else persistent.notificationPermission = String(earlierStarts + 1)
}

/** Runs once when the shell opens. Continues what the user was doing, and then shows what has waited for the shell. */
const startShell = () => {
  document.getElementById('idHomeconfig')?.setAttribute('title', Lang_txt_G[txtG.quickAccessMenu])
  persistent.notifications ||= 'on'
  // The shell also opens again while the app is in use, for example after a photo.
  const isAppStart = session.isShellOpened === ''
  session.isShellOpened = 'y'
  // Don't interrupt users who have opened the app for a notification or a photo.
  const hasTask = session.pendingNotification !== '' || userStorage.pendingPhoto !== ''
  void onNotificationTap((target, action) => openNotificationTarget(target, action, 400))
  openNotificationThatStartedApp()
  enableShellFunctions()
  reopenScreenWaitingForPhoto()
  // Older releases stored the cities of another country.
  if (persistent.citiesCountry !== currentCountry().country) {
    void import('./updateStoredCities').then(({ updateStoredCities }) => updateStoredCities())
  }
  if (isAppStart && !hasTask && !hasMessage) requestNotificationPermission()
  reopenUndismissedAdvertisement()
}

export default defineScreen({
  window: 'whole',
  onBackKey: goBackInShell,
  onOffline: () => {
    // The user may not have read the messages on the current screen yet.
    keepMessagesForNextScreen()
    openScreen('PageEvents_ConnectionInternet')
  },
  guards: [requireSignIn],
  view: () => '',
  onFirstRender: startShell,
})
