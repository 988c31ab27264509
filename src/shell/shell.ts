// The shell: one frame for the header (`header.ts`), and one for the current screen. It stays open while the user moves from
// screen to screen.
import './shell.css'
import { Capacitor } from '@capacitor/core'
import { currentAccountScreenNames } from '../core/account/accountScreens'
import { currentCountry } from '../core/account/currentAccount'
import { goBackInShell } from '../core/back'
import { continueAddingPhoto, pendingPhoto } from '../core/capture/pendingPhoto'
import { dialNumber } from '../core/device/links'
import { requireSignIn } from '../core/guards'
import { Lang_txt_G } from '../core/langjs'
import * as txtG from '../core/langjs/txtG'
import { openScreen, redirectDelayMs, screenUrl } from '../core/navigation'
import { mustShowUnconfirmedChange } from '../core/request/unconfirmedChanges'
import { defineScreen } from '../core/screen'
import { isInsideIframe, type Shell } from '../core/shell'
import { persistent, session } from '../core/storage/stores'
import { isUserSignedIn } from '../core/storage/userStorage'
import { toScreenName } from '../core/wire/knownScreens'
import type { ScreenName } from '../core/wire/screenNames'
import { reopenUndismissedAdvertisement, showAdvertisement } from './advertisement'
import { openTappedNotifications, showNotifications } from './notifications'
import { addContact, openWhatsApp, shareApp } from './phoneFeatures'

// ---- What screens call through `mainWindow()` ----

let markShellAsReady = () => {}
const shellReady = new Promise<void>(resolve => {
  markShellAsReady = resolve
})

const whenReady =
  <Values extends unknown[]>(run: (...values: Values) => unknown) =>
  (...values: Values) => {
    // Only log errors: usually the user has cancelled the action, or the phone doesn't support it.
    void shellReady.then(() => run(...values)).catch(error => console.warn(error))
  }

const functionsForScreens = {
  dialNumber: whenReady(dialNumber),
  openWhatsApp: whenReady(openWhatsApp),
  addContact: whenReady(addContact),
  shareApp: whenReady(shareApp),
  showNotifications: whenReady(showNotifications),
  showAdvertisement: whenReady(showAdvertisement),
} satisfies Shell

// Also defines them under the names that the platform's documentation uses.
Object.assign(window, functionsForScreens, {
  phonecall_globalfonction: functionsForScreens.dialNumber,
  whatsapp_globalfonction: functionsForScreens.openWhatsApp,
  addcontacts_globalfonction: functionsForScreens.addContact,
  socialsharing_globalfonction: functionsForScreens.shareApp,
  NOTIFICATION_globalfonction: functionsForScreens.showNotifications,
  PUBPOPUP_globalfonction: functionsForScreens.showAdvertisement,
})

// ---- The start, as soon as this file has loaded ----

const createFrame = (id: string, screen: ScreenName) => {
  const frame = document.createElement('iframe')
  frame.id = id
  frame.name = id
  frame.title = document.title
  frame.allowFullscreen = true
  frame.src = screenUrl(screen)
  return frame
}

/** Opens the frames for the header and for the screen where the user left off. */
const openFrames = () => {
  const { startScreen, screenInfix } = currentAccountScreenNames()
  // `openScreenForAccountKind` reads this infix, for example "_fournisseur_" for suppliers.
  session.screenInfix = screenInfix
  const contentScreen = toScreenName(session.contentScreen) ?? startScreen
  session.contentScreen = contentScreen
  const header = createFrame('idHomeconfig', 'HomeAplication_config')
  const content = createFrame('idHomeframe', contentScreen)
  const page = document.getElementById('AllPage') as HTMLElement
  page.classList.remove('AllPage_animation')
  page.append(header, content)
  page.hidden = false
}

// Don't wait for the shell's texts, so that the frames load at the same time.
if (!isInsideIframe() && isUserSignedIn()) openFrames()

/** Checked before the current screen loads, because loading it deletes the stored message. */
const isCurrentScreenShowingMessage = mustShowUnconfirmedChange(`?${session.contentScreen}`)

// ---- The start, when the texts have loaded ----

const startShell = () => {
  // The shell also opens again while the app is running, for example after the user has taken a photo.
  const isAppStart = !session.isShellOpened
  session.isShellOpened = true
  // Check this first, because the steps below can delete these values.
  const isUserBusy = session.pendingNotification !== '' || pendingPhoto() !== undefined || isCurrentScreenShowingMessage

  // The texts weren't loaded yet when the header's frame was created.
  document.getElementById('idHomeconfig')?.setAttribute('title', Lang_txt_G[txtG.quickAccessMenu])
  persistent.notifications ??= true
  markShellAsReady()

  // Continue what was interrupted when the phone closed the app, or when a tap on a notification started it.
  openTappedNotifications()
  // Phones may first open an account that doesn't need the photo, so check this whenever the shell opens. Browsers only check it
  // at the start, because another window may still be adding the photo.
  if (isAppStart || Capacitor.isNativePlatform()) continueAddingPhoto()
  void reopenUndismissedAdvertisement()
  // Older releases of the app may have stored the cities of another country.
  const hasOwnCities = persistent.citiesCountry === currentCountry().country
  if (!hasOwnCities) void import('./updateStoredCities').then(({ updateStoredCities }) => updateStoredCities())

  if (isAppStart && !isUserBusy) askForNotificationPermissionAtThirdStart()
}

/** Counts the starts of the app, and opens the screen that asks for the permission at every third one. */
const askForNotificationPermissionAtThirdStart = () => {
  const { notificationPermission: earlierStarts } = persistent
  if (earlierStarts === 'granted') return
  // `PageEvents_notifications` asks for the permission, and resets the count if the user refuses.
  if (earlierStarts >= 2) openScreen('PageEvents_notifications', { delayMs: redirectDelayMs })
  else persistent.notificationPermission = earlierStarts + 1
}

export default defineScreen({
  window: 'whole',
  onBackKey: goBackInShell,
  guards: [requireSignIn],
  view: () => '',
  onFirstRender: startShell,
})
